/*
 * Builds the stores of a board and connects them. The selected views decide which sorting and
 * grouping are offered; these choices, the search, the filter and the row state go into the reads,
 * and the reads fill the cards as one list or in groups. Moves between groups, the dialog of a row
 * and the creation of rows work on the same cards. Several parts need each other, so some are
 * reached through functions that must not run before `createBoardStores` has built them all.
 */
import {
  newRowPlacesOf,
  newRowRequestRefusal,
  type NewRowPlaces,
} from '@velmora/core/board/board-frame-state';
import { firstAmongItsPin } from '@velmora/core/board/cards/card-order';
import { boardSortChoiceOf, type BoardSortChoice } from '@velmora/core/board/views/board-sort';
import { saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import { skipTokensOf, type RowGroupingSetting } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { pickedViewsOf } from '@velmora/core/table-view/picked-views';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import { createGroupedRows, createPlainRows } from '../custom-data/rows-list/rows-source';
import { createPickedViews, type PickedViews } from '../table-view/picks/picked-views';
import { areViewsFromDevice, viewListKey } from '../table-view/view-list';
import type { NewRowFromMenu } from '../table-view/new-row-request';
import { createRowBox, type RowBox } from '../table-view/row-box';
import { createBrowseModeStore, type BrowseModeStore } from './browse-mode-store';
import { createBoardCards, type BoardCards } from './cards/board-cards';
import { createBoardReads, type BoardReads } from './cards/board-reads';
import { boardCardRequestsOver } from './cards/card-requests';
import { createGroupMoves, type GroupMoves } from './groups/group-moves';
import { createEarlyFilterCheck } from './page/early-filter-check';
import { createBoardNewRow, type BoardNewRow } from './board-new-row';
import {
  createRowsList,
  createRowsPage,
  type RowsList,
  type RowsPage,
  type RowsPageParts,
} from '../table-view/rows-page';

export interface BoardParts extends RowsPageParts {
  memory: Pick<LocalMemory, 'read' | 'write' | 'forget'>;
}

/** The state of one visit of the 看板. Components select single values from the stores and call the functions. */
export interface BoardStores
  extends RowsPage<'board'>, Omit<PickedViews<BoardView, { board_views: string[] }>, 'filterWire'>, RowsList {
  /** The fields by which the selected views can be sorted and grouped. */
  sortChoice(): BoardSortChoice;

  /** The cards on the screen, in one list or in groups, and the actions for a card. */
  cards: BoardCards;
  groupMoves: GroupMoves;
  /** How the cards are grouped. Null if they are not. */
  grouping(): RowGroupingSetting | null;
  /** Must be called after each render of 篩選. */
  checkSentFilter(): void;
  browseMode: BrowseModeStore;

  rowBox: RowBox<'board'>;
  newRow: BoardNewRow;
  newRowPlaces(): NewRowPlaces;
  newRowFromMenu: NewRowFromMenu;
}

/** Sends no requests. The visit begins with `startBoard`. */
export function createBoardStores(parts: BoardParts): BoardStores {
  const { http, memory } = parts;
  // `cards` is declared further down. Calling this before that line has run would throw, so the
  // parts built first may keep this function but not call it yet.
  const readAgain = () => void cards.load();
  const base = createRowsPage('board', parts, readAgain);
  const { page, isOnline, warn, tellRefusal } = base;
  const { views, tables, rowState, unsaved, inUse } = page;
  // `filterWire` is taken out here because it is needed for the reads below but is not part of the
  // returned stores.
  const { filterWire, ...picked } = createPickedViews(page, parts, {
    changed() {
      // The sort setting has to change before the read, or the read could start with the sorting
      // of the views that were selected before.
      sortSetting.select(sortChoice().key);
      readAgain();
    },
    scopeOf: (viewIds) => ({ board_views: [...viewIds] }),
  });
  const { pick } = picked;
  const pickedIds = () => pick.getState().activeViewIds;
  /** Returns the selected view if there is exactly one. */
  const pickedView = () => {
    // Two entries are enough to decide. With no view or with two, the result is null; with one, it
    // is that view.
    const [view, another] = pickedViewsOf(pickedIds(), views());
    return view && !another ? view : null;
  };

  // Worked out anew on each call, so it follows changes of the selection, the views and the
  // tables.
  const sortChoice = () => boardSortChoiceOf(pickedIds(), views(), tables());
  const list = createRowsList(page, parts, {
    page: 'board',
    offers: () => sortChoice().offers,
    groupOffers: () => sortChoice().groupOffers,
    table: () => sortChoice().table,
    read: readAgain,
    groups: {
      // `reads` needs `shownList` from this list and is built later, so it is reached through a
      // function.
      readGroups: (askAnew) => reads.readGroups(askAnew),
      readBatch: (token, offset) => reads.readGroupBatch(token, offset),
      positionOfCreated: firstAmongItsPin,
    },
  });
  const { search, sortSetting, sort, shownList, groupField, groups } = list;
  // Sets the sorting for the views selected at the start. Later selections are handled in
  // `changed`.
  sortSetting.select(sortChoice().key);
  // Offline this is null even if a grouping is set, so the cards are then drawn as one list.
  const grouping = () => (isOnline() && groupField() ? sort.grouping() : null);

  const filterCheck = createEarlyFilterCheck({
    // Describes what a read would send now. A sort line without a direction is left out, since it
    // sorts nothing.
    sentNow: () => ({
      filter: filterWire(),
      lines: sort.lines().filter(({ direction }) => direction !== null),
      groupedBy: groupedByOf(grouping()),
    }),
    // True once the tables are loaded and a view list is cached that did not come from the device.
    areListsIn: () =>
      page.tableList.getState().loaded &&
      page.queryClient.getQueryData(viewListKey('board')) !== undefined &&
      !areViewsFromDevice(page.queryClient, 'board'),
    readAgain,
  });
  const reads: BoardReads = createBoardReads({
    http,
    shownList,
    // A function, so that a read can take the choices of its own moment and not those from when
    // the stores were built.
    ask: () => ({
      rowState: rowState.getState().picked,
      scope: pick.getState().readScope(),
      search: search.getState().forRead(),
      ...filterCheck.asked(),
    }),
    hiddenGroups: () => skipTokensOf(sort.grouping()),
  });

  // Holds both sources, the plain list and the groups, and chooses by `drawsGroups`. The choice
  // can change during a visit, for example when the connection is lost.
  const cards: BoardCards = createBoardCards({
    unsaved,
    plain: createPlainRows({
      read: reads.read,
      readFirstAgain: () => cards.rereadLoaded(),
      positionOfCreated: firstAmongItsPin,
      inUse,
    }),
    grouped: createGroupedRows(groups, groupField, unsaved),
    drawsGroups: () => grouping() !== null,
    reads,
    rowState,
    requests: boardCardRequestsOver(http, () => viewRefOf(pickedView())),
    // A card that was read again is also passed to the row box, so that an open row does not keep
    // older values.
    onCardRead: (fresh) => rowBox.saved(fresh),
    onRefused: tellRefusal,
  });
  const groupMoves = createGroupMoves({
    groups,
    unsaved,
    groupField,
    view: pickedView,
    // Cards can be moved only online and while the state shown is 'rows'.
    mayMove: () => isOnline() && rowState.getState().shown === 'rows',
    // The view is looked up when the save starts. It is null if several views are selected, so the
    // save then names no single view.
    save: (rowId, values, options) =>
      saveFieldValues(http, rowId, values, null, viewRefOf(pickedView()), {}, options),
    warn,
  });

  // The row box gets the functions of `cards`, so a row that is saved, created or removed in its
  // dialog changes on the board as well.
  const rowBox: RowBox<'board'> = createRowBox(base, {
    list: cards.store,
    saved: cards.applySave,
    created: cards.addCreated,
    remove: cards.actions,
    togglePin: cards.actions.togglePin,
  });
  const newRowPlaces = () => newRowPlacesOf(views(), tables());
  const newRow = createBoardNewRow({
    // Asked again for each new row, because the views and tables may have changed since the stores
    // were built.
    viewsForNewRows: () => newRowPlaces().viewsForNewRows,
    pickedIds,
    open: (view, overrides) => rowBox.openNew(view, { overrides }),
  });

  // The order matters if two parts share a name: the later one wins.
  return {
    ...page,
    ...picked,
    ...list,
    sortChoice,
    cards,
    groupMoves,
    grouping,
    checkSentFilter: filterCheck.check,
    browseMode: createBrowseModeStore(memory),
    rowBox,
    newRow,
    newRowPlaces,
    newRowFromMenu: {
      asking: newRow,
      // Gives the reason from the current views and tables, so it can change while the menu
      // exists.
      refusal: () => newRowRequestRefusal(newRowPlaces()),
      start: () => newRow.getState().start(),
    },
  };
}

/**
 * A grouping without a field counts as none. Field '7' with order 'asc' gives group_field '7' and
 * group_order 'asc'.
 */
const groupedByOf = (grouping: RowGroupingSetting | null) =>
  grouping?.field ? { group_field: grouping.field, group_order: grouping.order } : null;
