import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { useEffect, useRef } from 'react';

/**
 * Ends the edit of a cell that is no longer shown: a colleague has deleted its field or changed its type, or other rows
 * were requested. The input is unmounted with its cell, and its text would be lost.
 */
export function useEndLostEdit(
  edit: CellEdit,
  rows: readonly CustomDataRow[],
  columns: readonly GridColumn[],
): void {
  const columnsBefore = useRef(columns);
  useEffect(() => {
    const { open, end } = edit.getState();
    const before = columnsBefore.current;
    columnsBefore.current = columns;
    if (!open) return;
    const row = rows.find(({ id }) => open.name.startsWith(cellName(id, '')));
    const columnIn = (list: readonly GridColumn[]) =>
      list.find(({ id }) => row && open.name === cellName(row.id, id));
    const column = columnIn(columns);
    if (!column || column.field?.type !== columnIn(before)?.field?.type) end();
  }, [edit, rows, columns]);
}
