import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { useEffect, useRef } from 'react';

/**
 * Ends the edit of a cell that a colleague took away: its row has left the grid, because the filter now leaves it out,
 * or its field was removed or retyped. The box is gone with its cell, and its words would be lost.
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
