import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { useEffect } from 'react';

/**
 * Ends the edit of a cell whose row has left the grid, for example because a colleague changed it and the filter now
 * leaves it out. The box is gone with its line, and its words would be lost.
 */
export function useEndLostEdit(edit: CellEdit, rows: readonly CustomDataRow[]): void {
  useEffect(() => {
    const { open, end } = edit.getState();
    if (open && !rows.some(({ id }) => open.name.startsWith(cellName(id, '')))) end();
  }, [edit, rows]);
}
