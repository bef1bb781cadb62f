import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { useEffect, useRef } from 'react';

/**
 * Ends the edit of a cell that a colleague's change has removed: its row no longer matches the filter, or its field was
 * deleted or got another type. The input is unmounted with its cell, and its text would be lost.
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
