import { resetLocalTimeZone } from '@internationalized/date';
import type { QueryClient } from '@tanstack/react-query';
import { calendarNewRow, type CalendarNewRow } from '@velmora/core/calendar/calendar-new-row';
import { calendarFeedKey, calendarListKey } from '@velmora/core/calendar/calendar-rereads';
import type { CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { refusedStepLine } from '@velmora/core/custom-data/row/refused-step-line';
import { saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import {
  drawnViewFiltersOf,
  viewFiltersWire,
  type DrawnViewFilter,
} from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import type { WeekStart } from '@velmora/core/datetime/calendar-grid';
import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createTrashedRowBoxStore,
  trashedRowStepsOver,
  type TrashedRowBoxStore,
} from '../custom-data/trashed-row-box';
import { createRowFilterStore, type RowFilterStore } from '../custom-table/row-filter/row-filter-store';
import type { TableListStore } from '../custom-table/table-list-store';
import { createOpenBoxes, isAnyBoxOpen, type OpenBoxes } from '../table-view/open-boxes';
import { createPageLists, type PageLists } from '../table-view/page-lists';
import { viewPickAddressOf } from '../table-view/picks/view-pick-address';
import { createViewPickStore, type ViewPickStore } from '../table-view/picks/view-pick-store';
import { createRowStateStore, type RowStateStore } from '../table-view/row-state-store';
import { listedProjects, listedViews } from '../table-view/view-list';
import type { ViewPageEnvironment } from '../table-view/view-page-environment';
import { createCalendarReads, type CalendarReads } from './calendar-reads';
import { calendarAddressRowOf, createCalendarRowBox, type CalendarRowBox } from './calendar-row-box';
import { createChipMoves, type ChipMoves } from './chip-moves';
import { createNewEvent, type NewEvent } from './new-event';
import { createSeenRows } from './seen-rows';
import { createUndatedList, type UndatedList } from './undated-list';

export interface CalendarEnvironment extends ViewPageEnvironment {
  /** The zone and the week in which this visit works. With others it begins anew. */
  zone: string;
  weekStart: WeekStart;
  /** The id of the page's live connection, so that the site does not report this page's own moves back to it. */
  socketId?(): string | null;
  now?(): Date;
}

export type CalendarPick = ViewPickStore<CalendarView, string[]>;

/** All that the reads depend on, joined into texts. When a text changes, what it stands for must be read again. */
export interface ReadKeys {
  feedKey: string;
  /** Without the picked views. */
  listKey: string;
}

/** All that one visit of the 行事曆 holds. Screens read the stores, one value at a time, and call the commands. */
export interface CalendarStores {
  zone: string;
  weekStart: WeekStart;
  lists: PageLists;
  queryClient: QueryClient;
  tableList: TableListStore;
  pick: CalendarPick;
  addressPick: AddressPick;
  addressRow: AddressRow;
  openBoxes: StoreApi<OpenBoxes>;
  /** Whether no box stands over the calendar. */
  untouched(): boolean;

  /** A screen that shows events reads them again when its key moves. */
  readKeys: StoreApi<ReadKeys>;
  /** The key as it is at this moment. */
  feedKey(): string;
  /** Something that a read depends on may have changed. */
  checkReadKeys(): void;
  reads: CalendarReads;
  undated: UndatedList;
  /** Reads the events and the rows without a date again. */
  refreshAll(): void;

  rowState: RowStateStore;
  rowFilter: RowFilterStore;
  /** The drawn views whose filters can be read. */
  drawnFilters(): DrawnViewFilter[];

  rowBox: CalendarRowBox;
  trashedBox: TrashedRowBoxStore;
  /** An event or a line without a date was pressed. */
  openClicked(rowId: string, title: string | null, viewId: string): Promise<void>;
  newEvent: NewEvent;
  newRow(): CalendarNewRow;
  chipMoves: ChipMoves;
  /** How many imports into the tables of the listed views have ended. */
  importCount: StoreApi<{ count: number }>;
}

/** Sends nothing by itself: the visit begins with `startCalendar`. */
export function createCalendarStores(environment: CalendarEnvironment): CalendarStores {
  const { http, queryClient, tableList, memory, currentUser, zone, weekStart, toast } = environment;
  const now = environment.now ?? (() => new Date());
  const isOnline = environment.isOnline ?? (() => true);
  const socketId = environment.socketId ?? (() => null);
  const warn = (title: string) => void toast?.show({ title, tone: 'warning' });
  const views = () => listedViews(queryClient, 'calendar');
  const tables = () => tableList.getState().tables;
  // The date library remembers the device's zone from its first use. The computer may have travelled since.
  resetLocalTimeZone();

  const lists = createPageLists({ kind: 'calendar', http, queryClient, tableList, isOnline });
  const openBoxes = createOpenBoxes();
  const checkReadKeys = () => {
    const feedKey = feedKeyNow();
    if (feedKey !== readKeys.getState().feedKey)
      readKeys.setState({ feedKey, listKey: calendarListKey(scope()) });
  };

  const pick: CalendarPick = createViewPickStore<CalendarView, string[]>({
    views,
    changed: checkReadKeys,
    scopeOf: (picked) => picked.map(({ id }) => id),
  });
  const rowState = createRowStateStore();
  const rowFilter = createRowFilterStore({
    page: 'calendar',
    localMemory: memory,
    onDefaultsMoved: checkReadKeys,
  });
  const drawnFilters = () => drawnViewFiltersOf(pick.getState().shownViews(), tables(), currentUser);
  const scope = (): CalendarScope => ({
    viewIds: pick.getState().readScope(),
    filter: viewFiltersWire(
      rowFilter.getState().kept,
      drawnFilters().map(({ basis }) => basis),
    ),
    rowState: rowState.getState().picked,
  });
  const feedKeyNow = () => calendarFeedKey(scope());
  const readKeys = createStore<ReadKeys>(() => ({
    feedKey: feedKeyNow(),
    listKey: calendarListKey(scope()),
  }));

  const seenRows = createSeenRows();
  const undated = createUndatedList({ http, scope, seenRows });
  const chipMoves: ChipMoves = createChipMoves({
    save: ({ rowId, viewId, fieldId, isRange, start, end }) =>
      saveFieldValues(http, rowId, { [fieldId]: isRange ? { start, end } : start }, socketId(), {
        kind: 'calendar',
        id: viewId,
      }),
    readAgain: () => reads.readAgain(),
  });
  const reads = createCalendarReads({
    http,
    scope,
    seenRows,
    fieldOf: (fieldId) => tables().flatMap(({ fields }) => fields.filter(({ id }) => id === fieldId))[0],
    withMoves: chipMoves.withMoves,
  });
  const refreshAll = () => {
    reads.readAgain();
    void undated.reload();
  };

  const rowBox = createCalendarRowBox({
    http,
    views: {
      listed: views,
      projects: () => listedProjects(queryClient, 'calendar'),
      ensureLoaded: lists.ensureLoaded,
    },
    owner: { id: currentUser.id, name: currentUser.name },
    refreshAll,
    onRefused: (error) => warn(refusedStepLine(error)),
  });
  const trashedBox = createTrashedRowBoxStore({
    steps: trashedRowStepsOver(http),
    run: (rowId, step) =>
      step(rowId)
        .catch((error: unknown) => warn(refusedStepLine(error)))
        .then(refreshAll),
  });
  rowBox.store.subscribe(({ openRow }, before) => {
    if (openRow && !before.openRow) trashedBox.getState().close();
  });

  const newRow = () =>
    calendarNewRow({ views: views(), tables: tables(), rowState: rowState.getState().picked, isKnown: true });

  return {
    zone,
    weekStart,
    lists,
    queryClient,
    tableList,
    pick,
    addressPick: viewPickAddressOf(pick, lists, isOnline),
    addressRow: calendarAddressRowOf(rowBox),
    openBoxes,
    untouched: () => !isAnyBoxOpen(openBoxes.getState()),

    readKeys,
    feedKey: feedKeyNow,
    checkReadKeys,
    reads,
    undated,
    refreshAll,

    rowState,
    rowFilter,
    drawnFilters,

    rowBox,
    trashedBox,
    async openClicked(rowId, title, viewId) {
      // The rows on screen may be older than the picked Row State, so the one that this row was read in counts.
      if ((seenRows.stateOf(rowId) ?? rowState.getState().picked) !== 'trash') {
        if (!(await rowBox.openRow(rowId, viewId))) refreshAll();
        return;
      }
      trashedBox.getState().open({
        id: rowId,
        title: title ?? seenRows.titleOf(rowId),
        shows_title: true,
        can_delete_forever: seenRows.deletesForever(rowId),
      });
    },
    newEvent: createNewEvent({
      zone,
      now,
      creatingViews: () => newRow().creatingViews,
      pickedIds: () => pick.getState().activeViewIds,
      mayOpen: () => rowState.getState().picked === 'rows' && rowBox.store.getState().openRow === null,
      open: rowBox.openDraft,
    }),
    newRow,
    chipMoves,
    importCount: createStore(() => ({ count: 0 })),
  };
}

export const useCalendarFeedKey = ({ readKeys }: CalendarStores): string =>
  useStore(readKeys, ({ feedKey }) => feedKey);
export const useCalendarListKey = ({ readKeys }: CalendarStores): string =>
  useStore(readKeys, ({ listKey }) => listKey);
