import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { FieldAffix } from '../../custom-table/field-layout/field-affix';
import { fieldTokenOf, type FieldLayoutToken } from '../../custom-table/field-layout/field-layout';

/** One column as the grid draws it. Its id is a field's id, or one of the constants below. */
export interface GridColumn {
  id: string;
  kind: 'tick' | 'open' | 'title' | 'field';
  label: string;
  /** Only set on the column of a field. */
  field: CustomTableField | null;
  affix?: FieldAffix;
  /** Whether the view requires the card of the column, also when the row's own box hides it. */
  required?: boolean;
}

export const TICK_COLUMN = 'tick';
export const OPEN_COLUMN = 'open';
export const TITLE_COLUMN = 'title';

/** Such a column cannot be moved, frozen, wrapped or counted, and saves nothing. */
export const holdsNoValue = ({ kind }: Pick<GridColumn, 'kind'>) => kind === 'tick' || kind === 'open';

/** The name of the column in the view's settings. */
export function columnToken({ kind, field }: Pick<GridColumn, 'kind' | 'field'>): FieldLayoutToken | null {
  if (kind === 'title') return 'title';
  return field && fieldTokenOf(field.id);
}

export function columnTokenById(columns: readonly GridColumn[], columnId: string): FieldLayoutToken | null {
  const column = columns.find(({ id }) => id === columnId);
  return column ? columnToken(column) : null;
}

/** The drawn columns with the one of the tick boxes. */
export const withTickColumn = (columns: readonly GridColumn[]): GridColumn[] => [
  { id: TICK_COLUMN, kind: 'tick', label: '', field: null },
  ...columns,
];

export interface RequiredColumn {
  name: string;
  /** Null for 標題. */
  field: CustomTableField | null;
}

/** The column, if its cells may not be emptied. */
export function requiredColumnOf(columns: readonly GridColumn[], columnId: string): RequiredColumn | null {
  const column = columns.find(({ id }) => id === columnId);
  return column?.required ? { name: column.label, field: column.field } : null;
}
