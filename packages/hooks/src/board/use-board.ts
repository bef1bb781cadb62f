import {
  boardFrameState,
  type BoardFrameFacts,
  type BoardFrameState,
} from '@velmora/core/board/board-frame-state';
import { boardSortChoiceOf } from '@velmora/core/board/views/board-sort';
import { drawnViewFiltersOf } from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import { pickedViewsOf, shownViewsOf } from '@velmora/core/table-view/picked-views';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { knownRowCount } from '../custom-data/rows-list/row-batches';
import { useViewRowFilters, type ViewRowFilters } from '../custom-table/row-filter/use-view-row-filters';
import { useHeldSortSetting } from '../custom-table/row-order/use-held-sort-setting';
import { shownOrderOf, type ShownOrder } from '../custom-table/row-order/shown-order';
import { useTableListTables } from '../custom-table/use-table-list';
import { useActiveViewIds } from '../table-view/picks/view-pick-store';
import { usePickedRowState } from '../table-view/row-state-store';
import { useViewList } from '../table-view/view-list';
import type { BoardParts, BoardStores } from './board-stores';

const NO_VIEWS: readonly BoardView[] = [];

const useListedBoards = () => useViewList('board').data?.data ?? NO_VIEWS;

/** The views whose cards are shown: the selected ones, or all. */
export function useShownBoards({ pick }: Pick<BoardStores, 'pick'>): readonly BoardView[] {
  const views = useListedBoards();
  const pickedIds = useActiveViewIds(pick);
  return useMemo(() => shownViewsOf(pickedViewsOf(pickedIds, views), views), [pickedIds, views]);
}

/** Whether the cards are in the columns of a Group Field. */
export const useBoardGrouped = ({ cards }: Pick<BoardStores, 'cards'>): boolean =>
  useStore(cards.store, ({ isGrouped }) => isGrouped);

/** The order and the groups of the selected views, limited to what their tables currently allow. */
export function useBoardOrder({
  pick,
  tableList,
  sortSetting,
}: Pick<BoardStores, 'pick' | 'tableList' | 'sortSetting'>): ShownOrder {
  const views = useListedBoards();
  const tables = useTableListTables(tableList);
  const pickedIds = useActiveViewIds(pick);
  const kept = useHeldSortSetting(sortSetting);
  return useMemo(
    () => shownOrderOf(kept, boardSortChoiceOf(pickedIds, views, tables)),
    [pickedIds, views, tables, kept],
  );
}

/** The state and actions of the 篩選 menu for the shown views. */
export function useBoardRowFilter(
  stores: BoardStores,
  currentUser: BoardParts['currentUser'],
): ViewRowFilters {
  const views = useShownBoards(stores);
  const tables = useTableListTables(stores.tableList);
  const drawn = useMemo(() => drawnViewFiltersOf(views, tables, currentUser), [views, tables, currentUser]);
  return useViewRowFilters(stores, drawn, stores.cards.load, stores.checkSentFilter);
}

type StoredFacts =
  | 'views'
  | 'tables'
  | 'rowState'
  | 'pickedIds'
  | 'loadingFirst'
  | 'viewListPending'
  | 'viewListFailed'
  | 'sentSearch'
  | 'tail'
  | 'rowCount'
  | 'cardsReadFailed';

/** The state for the frame of the board. The second argument holds the values that are not in the stores. */
export function useBoardFrameState(
  { cards, pick, tableList, rowState, search, shownList }: BoardStores,
  { settling, filterCount }: Omit<BoardFrameFacts, StoredFacts>,
): BoardFrameState {
  const list = useViewList('board');
  const views = list.data?.data ?? NO_VIEWS;
  const tables = useTableListTables(tableList);
  const pickedIds = useActiveViewIds(pick);
  const picked = usePickedRowState(rowState);
  const tail = useStore(cards.store, (state) => state.tail);
  const loadingFirst = useStore(cards.store, (state) => state.loadingFirst);
  const rowCount = useStore(cards.store, knownRowCount);
  const cardsReadFailed = useStore(cards.store, ({ readFailed }) => readFailed);
  const areCopies = useStore(shownList.store, (state) => state.areCopies);
  const sentSearch = areCopies ? '' : search.getState().forRead();
  // Cards are drawn with their views. If the device has not stored these, they wait until the site has sent its list.
  const knownViews = pickedIds.length > 0 ? pickedViewsOf(pickedIds, views) : views;
  const waitsForViews = list.data?.from_device === true && knownViews.length === 0;
  const viewListPending = list.isPending || (waitsForViews && cardsReadFailed === '');
  const viewListFailed = list.isError && !list.data;
  return useMemo(
    () =>
      boardFrameState({
        views,
        tables,
        rowState: picked,
        pickedIds,
        loadingFirst,
        settling,
        viewListPending,
        viewListFailed,
        filterCount: areCopies ? 0 : filterCount,
        sentSearch,
        tail,
        rowCount,
        cardsReadFailed,
      }),
    [
      views,
      tables,
      picked,
      pickedIds,
      loadingFirst,
      settling,
      viewListPending,
      viewListFailed,
      areCopies,
      filterCount,
      sentSearch,
      tail,
      rowCount,
      cardsReadFailed,
    ],
  );
}
