import type { FieldFilterValue } from '@velmora/core/custom-table/row-filter/field-filter';
import type { FilterLine } from '@velmora/core/custom-table/row-filter/filter-line';

export interface FilterControlProps {
  line: FilterLine;
  value: FieldFilterValue | null;
  /** Called with null if the filter is empty. */
  onChange: (value: FieldFilterValue | null) => void;
}
