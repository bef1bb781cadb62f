import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import { editsCard } from '../../custom-data/row/reader-row';
import { cellIsFilled } from '../../custom-table/field-input/cell-is-filled';
import { columnToken, type GridColumn } from '../columns/grid-column';

/** What the row holds for a column. The tick boxes and the buttons that open a row hold nothing. */
export function storedValueOf(column: GridColumn, row: CustomDataRow): unknown {
  if (column.kind === 'title') return row.title;
  return column.field ? row.field_values[column.field.id] : null;
}

/** `readonly` is for a grid whose rows cannot be changed at all. */
export function cellIsReadonly(row: CustomDataRow, column: GridColumn, readonly: boolean): boolean {
  const token = columnToken(column);
  return readonly || token === null || !editsCard(row, token);
}

/** Whether the view requires the cell and the row holds nothing for it. */
export const cellIsStoredEmpty = (column: GridColumn, row: CustomDataRow): boolean =>
  column.required === true && !cellIsFilled(column.field, storedValueOf(column, row));
