import type { QueryClient } from '@tanstack/react-query';
import { newRowPlacesOf, type NewRowPlaces } from '@velmora/core/board/board-frame-state';
import { firstAmongItsPin } from '@velmora/core/board/cards/card-order';
import { boardSortChoiceOf, type BoardSortChoice } from '@velmora/core/board/views/board-sort';
import { refusedStepLine } from '@velmora/core/custom-data/row/refused-step-line';
import { saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import {
  drawnViewFiltersOf,
  viewFiltersWire,
  type DrawnViewFilter,
} from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import {
  setHideEmpty,
  skipTokensOf,
  toggleHidden,
  type RowGroupingSetting,
} from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import { pickedViewsOf } from '@velmora/core/table-view/picked-views';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import type { Timers } from '@velmora/core/time/timers';
import type { StoreApi } from 'zustand/vanilla';
import { createRowGroups, type RowGroups } from '../custom-data/rows-list/row-groups';
import { createShownList, type ShownList } from '../custom-data/rows-list/shown-list';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createRowFilterStore, type RowFilterStore } from '../custom-table/row-filter/row-filter-store';
import { createSortActions, type SortActions } from '../custom-table/row-order/sort-actions';
import { createSortSettingStore, type SortSettings } from '../custom-table/row-order/sort-setting-store';
import type { TableListStore } from '../custom-table/table-list-store';
import { createListInUse, type ListInUse } from '../list-in-use/list-in-use';
import { createOpenBoxes, isAnyBoxOpen, type OpenBoxes } from '../table-view/open-boxes';
import { createPageLists, type PageLists } from '../table-view/page-lists';
import { viewPickAddressOf } from '../table-view/picks/view-pick-address';
import { createViewPickStore, type ViewPickStore } from '../table-view/picks/view-pick-store';
import { createRowSearch, type RowSearch } from '../table-view/row-search';
import { createRowStateStore, type RowStateStore } from '../table-view/row-state-store';
import { listedProjects, listedViews, viewListKey } from '../table-view/view-list';
import type { ViewPageEnvironment } from '../table-view/view-page-environment';
import { addressRowOf } from './address-sources';
import { createBrowseModeStore, type BrowseModeStore } from './browse-mode-store';
import { createBoardCards, type BoardCards } from './cards/board-cards';
import { createBoardReads, type BoardReads } from './cards/board-reads';
import type { CardEditsParts } from './cards/card-edits';
import { boardCardRequestsOver } from './cards/card-requests';
import { createFlatCards } from './cards/flat-cards';
import { createGroupMoves, type GroupMoves } from './groups/group-moves';
import { createGroupedCards } from './groups/grouped-cards';
import { createEarlyFilterCheck } from './page/early-filter-check';
import { createBoardNewRow, type BoardNewRow } from './row-box/board-new-row';
import { createBoardRowBox, type BoardRowBox } from './row-box/board-row-box';

export interface BoardEnvironment extends ViewPageEnvironment {
  memory: Pick<LocalMemory, 'read' | 'write' | 'forget'>;
  timers?: Pick<Timers, 'after'>;
}

export type BoardPick = ViewPickStore<BoardView, { board_views: string[] }>;

/** The state of one visit of the 看板. Components select single values from the stores and call the functions. */
export interface BoardStores {
  lists: PageLists;
  queryClient: QueryClient;
  tableList: TableListStore;
  pick: BoardPick;
  /** The fields by which the selected views can be sorted and grouped. */
  sortChoice(): BoardSortChoice;

  addressPick: AddressPick;
  addressRow: AddressRow;
  openBoxes: StoreApi<OpenBoxes>;
  /** Whether a dialog that is listed in `openBoxes` is open. */
  isBoxOpen(): boolean;

  /** The cards on the screen, in one list or in groups, and the actions for a card. */
  cards: BoardCards;
  unsaved: UnsavedRows;
  /** What the person does on the board. The cards keep their places meanwhile. */
  inUse: ListInUse;
  shownList: ShownList;
  /** The groups on the screen. Only used if `cards.store` is grouped. */
  groups: RowGroups;
  groupMoves: GroupMoves;
  /** How the cards are grouped. Null if they are not. */
  grouping(): RowGroupingSetting | null;
  groupField(): CustomTableField | null;
  toggleHiddenGroup(token: string): void;
  setHideEmptyGroups(on: boolean): void;

  rowState: RowStateStore;
  rowFilter: RowFilterStore;
  /** The shown views whose filters are known. */
  drawnFilters(): DrawnViewFilter[];
  /** Must be called after each render of 篩選. */
  checkSentFilter(): void;
  search: RowSearch;
  sortSetting: SortSettings;
  sort: SortActions;
  browseMode: BrowseModeStore;

  rowBox: BoardRowBox;
  newRow: BoardNewRow;
  newRowPlaces(): NewRowPlaces;
}

/** Sends no requests. The visit begins with `startBoard`. */
export function createBoardStores(environment: BoardEnvironment): BoardStores {
  const { http, queryClient, tableList, unsaved, memory, currentUser, toast, timers } = environment;
  const isOnline = environment.isOnline ?? (() => true);
  const warn = (title: string) => void toast?.show({ title, tone: 'warning' });
  const views = () => listedViews(queryClient, 'board');
  const tables = () => tableList.getState().tables;
  const readAgain = () => void cards.reload();

  const lists = createPageLists({ kind: 'board', http, queryClient, tableList, isOnline });
  const openBoxes = createOpenBoxes();
  const isBoxOpen = () => isAnyBoxOpen(openBoxes.getState());

  const pick: BoardPick = createViewPickStore<BoardView, { board_views: string[] }>({
    views,
    changed() {
      sortSetting.select(sortChoice().key);
      readAgain();
    },
    scopeOf: (picked) => ({ board_views: picked.map(({ id }) => id) }),
  });
  const pickedIds = () => pick.getState().activeViewIds;
  /** Returns the selected view if there is exactly one. */
  const pickedView = () => {
    const [view, another] = pickedViewsOf(pickedIds(), views());
    return view && !another ? view : null;
  };

  const sortChoice = () => boardSortChoiceOf(pickedIds(), views(), tables());
  const sortSetting = createSortSettingStore({ memory, app: 'board' });
  const sort = createSortActions({
    sortSetting,
    offers: () => sortChoice().offers,
    groupOffers: () => sortChoice().groupOffers,
    reload: readAgain,
  });
  sortSetting.select(sortChoice().key);

  const groupField = () => {
    const { field } = sort.grouping();
    return sortChoice().table?.fields.find(({ id }) => String(id) === field) ?? null;
  };
  const grouping = () => (isOnline() && groupField() ? sort.grouping() : null);

  const rowState = createRowStateStore();
  const rowFilter = createRowFilterStore({
    page: 'board',
    localMemory: memory,
    onChangedWithoutSet: readAgain,
  });
  const drawnFilters = () => drawnViewFiltersOf(pick.getState().shownViews(), tables(), currentUser);
  const search = createRowSearch({ read: readAgain, ...(timers && { timers }) });

  const filterCheck = createEarlyFilterCheck({
    sentNow: () => ({
      filter: viewFiltersWire(
        rowFilter.getState().kept,
        drawnFilters().map(({ basis }) => basis),
      ),
      lines: sort.lines().filter(({ direction }) => direction !== null),
      groupedBy: groupedByOf(grouping()),
    }),
    areListsIn: () =>
      tableList.getState().loaded && queryClient.getQueryData(viewListKey('board')) !== undefined,
    readAgain,
  });
  const shownList = createShownList(isOnline);
  const reads: BoardReads = createBoardReads({
    http,
    shownList,
    ask: () => ({
      rowState: rowState.getState().picked,
      scope: pick.getState().readScope(),
      search: search.getState().forRead(),
      ...filterCheck.asked(),
    }),
    hiddenGroups: () => skipTokensOf(sort.grouping()),
  });

  const requests = boardCardRequestsOver(http, () => viewRefOf(pickedView()));
  const cardEdits: CardEditsParts = {
    requests,
    unsaved,
    order: reads.order,
    onCardRead: (fresh) => rowBox.refreshTheBoxCopy(fresh.id, fresh),
    onRefused: (error) => warn(refusedStepLine(error)),
  };
  const inUse = createListInUse();
  const groups = createRowGroups({
    inUse,
    readGroups: reads.readGroups,
    readBatch: reads.readGroupBatch,
    groupField,
    positionOfCreated: firstAmongItsPin,
  });
  const cards: BoardCards = createBoardCards({
    flat: createFlatCards({ read: reads.read, readFirstAgain: () => cards.rereadHeld(), inUse }, cardEdits),
    grouped: createGroupedCards({ ...cardEdits, groups, groupField, lines: sort.lines }),
    drawsGroups: () => grouping() !== null,
    reads,
    rowState,
    requests,
  });
  const groupMoves = createGroupMoves({
    groups,
    unsaved,
    groupField,
    view: pickedView,
    mayMove: () => isOnline() && rowState.getState().shown === 'rows',
    save: (rowId, values) =>
      saveFieldValues(http, rowId, values, null, viewRefOf(pickedView()), {}, { isPatient: true }),
    warn,
  });

  const rowBox: BoardRowBox = createBoardRowBox({
    http,
    cards,
    views: {
      listed: views,
      projects: () => listedProjects(queryClient, 'board'),
      ensureLoaded: lists.ensureLoaded,
    },
    shownState: () => rowState.getState().shown,
  });
  rowBox.store.subscribe(({ openRowId, draft }) => inUse.setOpen(openRowId !== null || draft !== null));
  const newRowPlaces = () => newRowPlacesOf(views(), tables());
  const newRow = createBoardNewRow({
    viewsForNewRows: () => newRowPlaces().viewsForNewRows,
    pickedIds,
    open: (view, overrides) =>
      rowBox.openDraftNote(view, { id: currentUser.id, name: currentUser.name }, overrides),
  });

  return {
    lists,
    queryClient,
    tableList,
    pick,
    sortChoice,

    addressPick: viewPickAddressOf(pick, lists, isOnline),
    addressRow: addressRowOf(rowBox),
    openBoxes,
    isBoxOpen,

    cards,
    unsaved,
    inUse,
    shownList,
    groups,
    groupMoves,
    grouping,
    groupField,
    toggleHiddenGroup(token) {
      const held = toggleHidden(sort.grouping(), token);
      sort.keepGrouping(held);
      if (!held.hidden.includes(token)) void groups.openGroup(token);
    },
    setHideEmptyGroups: (on) => sort.keepGrouping(setHideEmpty(sort.grouping(), on)),

    rowState,
    rowFilter,
    drawnFilters,
    checkSentFilter: filterCheck.check,
    search,
    sortSetting,
    sort,
    browseMode: createBrowseModeStore(memory),

    rowBox,
    newRow,
    newRowPlaces,
  };
}

const groupedByOf = (grouping: RowGroupingSetting | null) =>
  grouping?.field ? { group_field: grouping.field, group_order: grouping.order } : null;
