import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { newRowBlockedBy } from '@velmora/core/table-view/new-row-views';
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

/** Why 新增資料集資料 in the program's menu creates no row now. Null if it does. */
export function newRowRefusal({ view, table }: Shown): string | null {
  if (!view || !table) return GRID_WORDS.noView;
  const { canAddRow, blockedBy } = datasetNewRow({ view, table }, 'rows');
  return canAddRow ? blockedBy : '你沒有在這個資料集新增資料的權限。';
}
