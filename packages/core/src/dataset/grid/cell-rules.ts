import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import { editsCard } from '../../custom-data/row/reader-row';
import { cellIsFilled } from '../../custom-table/field-input/cell-is-filled';
import { columnToken, type GridColumn } from '../columns/grid-column';

/** The row's value for a column. Null for the columns with check boxes and with the buttons that open a row. */
export function storedValueOf(column: GridColumn, row: CustomDataRow): unknown {
  if (column.kind === 'title') return row.title;
  return column.field ? row.field_values[column.field.id] : null;
}

/** `readonly` is true if no row in the grid can be changed. */
export function cellIsReadonly(row: CustomDataRow, column: GridColumn, readonly: boolean): boolean {
  const token = columnToken(column);
  return readonly || token === null || !editsCard(row, token);
}

/** Whether a required cell is empty. */
export const cellIsStoredEmpty = (column: GridColumn, row: CustomDataRow): boolean =>
  column.required === true && !cellIsFilled(column.field, storedValueOf(column, row));
