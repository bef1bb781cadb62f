/*
 * Works out which columns wrap their text, and builds the change when wrapping is switched for one
 * of them. The view stores tokens while the grid uses column ids, so both directions translate
 * through the columns.
 */
import { fieldTypeTraits } from '../../custom-table/field/field-type-traits';
import type { DatasetView } from '../../table-view/table-view';
import type { ColumnSettingSave } from './column-settings';
import { columnToken, columnTokenById, type GridColumn } from './grid-column';

type Wrapped = Pick<DatasetView, 'wrapped_columns'>;

export const wrappedColumnIds = ({ wrapped_columns }: Wrapped, columns: readonly GridColumn[]): Set<string> =>
  new Set(
    columns.filter((column) => wrapped_columns.includes(columnToken(column) ?? '')).map(({ id }) => id),
  );

export function wrapChange(
  { wrapped_columns }: Wrapped,
  columns: readonly GridColumn[],
  columnId: string,
  on: boolean,
): ColumnSettingSave | null {
  const token = columnTokenById(columns, columnId);
  if (!token) return null;
  // Taking the token out first keeps it from being listed twice when it is already wrapped. Tokens
  // of columns that are not shown stay in the list.
  const others = wrapped_columns.filter((each) => each !== token);
  return {
    change: { wrapped_columns: on ? [...others, token] : others },
    request: { column_wrap: { column: token, on } },
  };
}

/** Whether the cells of the column can have more than one line. */
export function offersWrap({ kind, field }: Pick<GridColumn, 'kind' | 'field'>): boolean {
  if (kind === 'title') return true;
  return field !== null && (field.is_multiple || fieldTypeTraits(field.type).offersColumnWrap);
}
