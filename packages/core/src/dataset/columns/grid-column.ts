import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { FieldAffix } from '../../custom-table/field-layout/field-affix';
import { fieldTokenOf, type FieldLayoutToken } from '../../custom-table/field-layout/field-layout';

/** A column of the grid. Its id is that of a field, or one of the constants below. */
export interface GridColumn {
  id: string;
  kind: 'tick' | 'open' | 'title' | 'field';
  label: string;
  /** Null unless the column shows a field. */
  field: CustomTableField | null;
  affix?: FieldAffix;
  /** Whether the view requires a value, even if the field is hidden in the row's dialog. */
  required?: boolean;
}

const TICK_COLUMN = 'tick';
export const OPEN_COLUMN = 'open';
export const TITLE_COLUMN = 'title';

/** Whether the column has no data. It then cannot be moved, frozen, wrapped or have a statistic. */
export const holdsNoValue = ({ kind }: Pick<GridColumn, 'kind'>) => kind === 'tick' || kind === 'open';

/** The token of the column in the view's settings. */
export function columnToken({ kind, field }: Pick<GridColumn, 'kind' | 'field'>): FieldLayoutToken | null {
  if (kind === 'title') return 'title';
  return field && fieldTokenOf(field.id);
}

export function columnTokenById(columns: readonly GridColumn[], columnId: string): FieldLayoutToken | null {
  const column = columns.find(({ id }) => id === columnId);
  return column ? columnToken(column) : null;
}

/** Adds the column with the check boxes. */
export const withTickColumn = (columns: readonly GridColumn[]): GridColumn[] => [
  { id: TICK_COLUMN, kind: 'tick', label: '', field: null },
  ...columns,
];

export interface RequiredColumn {
  name: string;
  /** Null for 標題. */
  field: CustomTableField | null;
}

/** The column if its cells must not be emptied, else null. */
export function requiredColumnOf(columns: readonly GridColumn[], columnId: string): RequiredColumn | null {
  const column = columns.find(({ id }) => id === columnId);
  return column?.required ? { name: column.label, field: column.field } : null;
}
