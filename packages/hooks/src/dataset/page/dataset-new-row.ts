import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { newRowBlockedBy } from '@velmora/core/table-view/new-row-views';
import type { StoreApi } from 'zustand/vanilla';
import { createNewRowRequest, type NewRowRequestState } from '../../table-view/new-row-request';
import type { DatasetStores } from '../dataset-stores';
import type { PickedDatasetView } from './picked-view';

type Shown = Pick<PickedDatasetView, 'view' | 'table'>;

export interface DatasetNewRow {
  /** Whether the page has the button 新增資料. */
  canAddRow: boolean;
  /** Why the button is disabled, or null. */
  blockedBy: string | null;
}

export const datasetNewRow = ({ view, table }: Shown, rowState: RowState): DatasetNewRow => ({
  canAddRow: rowState === 'rows' && table?.can_create_row === true,
  blockedBy: view && table ? newRowBlockedBy([view], [table]) : null,
});

/**
 * Handles 新增資料集資料 in the menu of the program. `settle` must be called when the address, a dialog or the shown view
 * changes.
 */
export const createDatasetNewRowRequest = (
  { lists, picked, rowBox, startNewRow, rowState, rows, isBoxOpen }: DatasetStores,
  { settling, warn }: { settling(): boolean; warn(line: string): void },
): StoreApi<NewRowRequestState> =>
  createNewRowRequest({
    ensureLoaded: lists.ensureLoaded,
    readOnlyReason: lists.readOnlyReason,
    settling,
    boxOpen: () => rowBox.store.getState().row !== null || isBoxOpen(),
    rowState: () => rowState.getState().picked,
    backToRows() {
      rowState.getState().pick('rows');
      void rows.load();
    },
    refusal() {
      const { view, table } = picked();
      if (!view || !table) return GRID_WORDS.noView;
      const { canAddRow, blockedBy } = datasetNewRow({ view, table }, 'rows');
      return canAddRow ? blockedBy : '你沒有在這個資料集新增資料的權限。';
    },
    start: startNewRow,
    warn,
  });
