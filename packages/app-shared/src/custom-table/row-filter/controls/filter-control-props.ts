import type { FieldFilterValue } from '@velmora/core/custom-table/row-filter/field-filter';
import type { FilterLine } from '@velmora/core/custom-table/row-filter/filter-line';

export interface FilterControlProps {
  line: FilterLine;
  value: FieldFilterValue | null;
  /** Hears null once the control narrows nothing. */
  onChange: (value: FieldFilterValue | null) => void;
}
