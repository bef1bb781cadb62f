import {
  cardsReadAfterViewDelete,
  cardsReadAfterViewSave,
  savedTableChangesTheCards,
} from '@velmora/core/board/views/cards-read-after';
import { haveCardTitlesChanged, titleLooksOf } from '@velmora/core/board/views/title-looks';
import { tableWithoutPicksOf } from '@velmora/core/custom-table/field-editor/field-change-rows';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { readQuietly } from '../../table-view/read-quietly';
import { dropViewFromList, listedViews, putSavedViewInList } from '../../table-view/view-list';
import type { BoardStores } from '../board-stores';

/** Updates the board after the settings of a view were saved. The cards are read at most once. */
export async function afterBoardViewSaved(
  { lists, pick, queryClient, tableList, cards }: BoardStores,
  { view, table }: SavedView<'board'>,
  /**
   * The table when the dialog was opened, if the save has changed its fields or who may open the view. Otherwise null.
   */
  openedTable: CustomTable | null,
  /** Whether the save has changed which fields and options people may see or edit in the view. */
  rowsChanged: boolean,
): Promise<void> {
  const before = listedViews(queryClient, 'board');
  // Other views of the table may also show the changed fields, so all tables and views are read again.
  if (openedTable) await readQuietly(lists.reload);
  putSavedViewInList(queryClient, 'board', view);
  tableList.getState().put(table);

  const now = listedViews(queryClient, 'board');
  const pickDropped = openedTable !== null && pick.getState().dropViewsNoLongerListed();
  const isRead = cardsReadAfterViewSave({
    rowsChanged,
    retitled: haveCardTitlesChanged(titleLooksOf(before), titleLooksOf(now)),
    pickDropped,
    viewGone: before.some(({ id }) => now.every((each) => each.id !== id)),
    nonePicked: pick.getState().activeViewIds.length === 0,
    tableChangesTheCards: openedTable !== null && savedTableChangesTheCards(openedTable, table),
  });
  if (isRead) await cards.load();
}

export function afterBoardViewDeleted(
  { lists, pick, queryClient, tableList, cards }: BoardStores,
  { id, custom_table_id: tableId }: Pick<BoardView, 'id' | 'custom_table_id'>,
): void {
  dropViewFromList(queryClient, 'board', id);
  const table = lists.tableOf(tableId);
  if (table) tableList.getState().put(tableWithoutPicksOf(table, id));
  const pickDropped = pick.getState().dropViewsNoLongerListed();
  const nonePicked = pick.getState().activeViewIds.length === 0;
  if (cardsReadAfterViewDelete({ pickDropped, nonePicked })) void cards.load();
}
