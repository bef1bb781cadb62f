import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { useEffect } from 'react';

/**
 * Ends the edit of a cell that is no longer shown, because a colleague has deleted its field or other rows were requested.
 * The input is unmounted with its cell, and its text would be lost.
 */
export function useEndLostEdit(
  edit: CellEdit,
  rows: readonly CustomDataRow[],
  columns: readonly GridColumn[],
): void {
  useEffect(() => {
    const { open, end } = edit.getState();
    if (!open) return;
    const row = rows.find(({ id }) => open.name.startsWith(cellName(id, '')));
    if (!columns.some(({ id }) => row && open.name === cellName(row.id, id))) end();
  }, [edit, rows, columns]);
}
