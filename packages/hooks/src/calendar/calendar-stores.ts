import { resetLocalTimeZone } from '@internationalized/date';
import type { QueryClient } from '@tanstack/react-query';
import { calendarNewRow, type CalendarNewRow } from '@velmora/core/calendar/calendar-new-row';
import { calendarFeedKey, calendarListKey } from '@velmora/core/calendar/calendar-rereads';
import type { CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { refusedStepLine } from '@velmora/core/custom-data/row/refused-step-line';
import {
  drawnViewFiltersOf,
  viewFiltersWire,
  type DrawnViewFilter,
} from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import type { WeekStart } from '@velmora/core/datetime/calendar-grid';
import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { siteNow } from '@velmora/core/time/site-time';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createTrashedRowBoxStore,
  trashedRowStepsOver,
  type TrashedRowBoxStore,
} from '../custom-data/trashed-row-box';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createRowFilterStore, type RowFilterStore } from '../custom-table/row-filter/row-filter-store';
import type { TableListStore } from '../custom-table/table-list-store';
import { createListInUse, type ListInUse } from '../list-in-use/list-in-use';
import { createOpenBoxes, isAnyBoxOpen, type OpenBoxes } from '../table-view/open-boxes';
import { createPageLists, type PageLists } from '../table-view/page-lists';
import { viewPickAddressOf } from '../table-view/picks/view-pick-address';
import { createViewPickStore, type ViewPickStore } from '../table-view/picks/view-pick-store';
import { createRowStateStore, type RowStateStore } from '../table-view/row-state-store';
import { listedProjects, listedViews } from '../table-view/view-list';
import type { ViewPageEnvironment } from '../table-view/view-page-environment';
import { createCalendarReads, type CalendarReads } from './calendar-reads';
import { calendarAddressRowOf, createCalendarRowBox, type CalendarRowBox } from './calendar-row-box';
import { createEventMoves, type EventMoves } from './event-moves';
import { createNewEvent, type NewEvent } from './new-event';
import { createSeenRows } from './seen-rows';
import { createStayingEvents } from './staying-events';
import { createUndatedList, type UndatedList } from './undated-list';

export interface CalendarEnvironment extends ViewPageEnvironment {
  /** The time zone and the first day of the week. A visit begins again if they change. */
  zone: string;
  weekStart: WeekStart;
  /** The id of the page's socket connection, so that the site does not report this page's own changes back to it. */
  socketId?(): string | null;
  now?(): Date;
}

export type CalendarPick = ViewPickStore<CalendarView, string[]>;

/** Everything on which the reads depend, as texts. When a text changes, the data must be read again. */
export interface ReadKeys {
  feedKey: string;
  /** Like `feedKey`, but does not depend on which views are selected. */
  listKey: string;
}

/** The state of one visit of the 行事曆. Components select single values from the stores and call the functions. */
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
  /** Whether a dialog that is listed in `openBoxes` is open. */
  isBoxOpen(): boolean;

  /** Components read their events again when these keys change. */
  readKeys: StoreApi<ReadKeys>;
  /** Returns the current key. */
  feedKey(): string;
  /** Must be called when something may have changed on which the reads depend. */
  checkReadKeys(): void;
  reads: CalendarReads;
  /** What the person does in the calendar. The events keep their places meanwhile. */
  inUse: ListInUse;
  undated: UndatedList;
  /** Reads the events and the rows without a date again. */
  refreshAll(): void;

  rowState: RowStateStore;
  rowFilter: RowFilterStore;
  /** The shown views whose filters are known. */
  drawnFilters(): DrawnViewFilter[];

  rowBox: CalendarRowBox;
  trashedBox: TrashedRowBoxStore;
  /** Called when an event or a row without a date is clicked. */
  openClicked(rowId: string, title: string | null, viewId: string): Promise<void>;
  newEvent: NewEvent;
  newRow(): CalendarNewRow;
  unsaved: UnsavedRows;
  eventMoves: EventMoves;
  /** The number of imports into the tables of the listed views that have ended. */
  importCount: StoreApi<{ count: number }>;
}

/** Sends no requests. The visit begins with `startCalendar`. */
export function createCalendarStores(environment: CalendarEnvironment): CalendarStores {
  const { http, queryClient, tableList, unsaved, memory, currentUser, zone, weekStart, toast } = environment;
  const now = environment.now ?? siteNow;
  const isOnline = environment.isOnline ?? (() => true);
  const socketId = environment.socketId ?? (() => null);
  const warn = (title: string) => void toast?.show({ title, tone: 'warning' });
  const views = () => listedViews(queryClient, 'calendar');
  const tables = () => tableList.getState().tables;
  // The date library caches the time zone of the device, which may have changed since the last visit.
  resetLocalTimeZone();

  const lists = createPageLists({ kind: 'calendar', http, queryClient, tableList, isOnline });
  const openBoxes = createOpenBoxes();
  const checkReadKeys = () => {
    const feedKey = feedKeyNow();
    if (feedKey === readKeys.getState().feedKey) return;
    staying.forget();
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
    onChangedWithoutSet: checkReadKeys,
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

  const inUse = createListInUse();
  const staying = createStayingEvents(inUse);
  const seenRows = createSeenRows();
  const undated = createUndatedList({ http, scope, seenRows });
  const reads = createCalendarReads({
    http,
    scope,
    seenRows,
    fieldOf: (fieldId) => tables().flatMap(({ fields }) => fields.filter(({ id }) => id === fieldId))[0],
    unsaved,
    titlePicksOf: (viewId) => views().find(({ id }) => id === viewId)?.calendar_title_picks ?? [],
    staying,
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
    onSaved(row, view) {
      reads.saved(row);
      if (
        pick
          .getState()
          .shownViews()
          .some(({ id }) => id === view.id)
      )
        staying.saved(row, view);
    },
    onRemoved: staying.removed,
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

  rowBox.store.subscribe(({ openRow }) => inUse.setOpen(openRow !== null));

  const newRow = () =>
    calendarNewRow({
      views: views(),
      tables: tables(),
      rowState: rowState.getState().picked,
      isKnown: !tableList.getState().isFromDevice,
      isOnline: isOnline(),
    });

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
    isBoxOpen: () => isAnyBoxOpen(openBoxes.getState()),

    readKeys,
    feedKey: feedKeyNow,
    checkReadKeys,
    reads,
    inUse,
    undated,
    refreshAll,

    rowState,
    rowFilter,
    drawnFilters,

    rowBox,
    trashedBox,
    async openClicked(rowId, title, viewId) {
      // The rows on the screen may have been read before another Row State was selected, so the one with which this row
      // was read is used.
      if ((seenRows.stateOf(rowId) ?? rowState.getState().picked) !== 'trash') {
        if (!(await rowBox.openRow(rowId, viewId, title ?? seenRows.titleOf(rowId) ?? ''))) refreshAll();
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
      viewsForNewRows: () => newRow().viewsForNewRows,
      pickedIds: () => pick.getState().activeViewIds,
      mayOpen: () => rowState.getState().picked === 'rows' && rowBox.store.getState().openRow === null,
      open: rowBox.openDraft,
    }),
    newRow,
    unsaved,
    eventMoves: createEventMoves({ http, unsaved, socketId, warn }),
    importCount: createStore(() => ({ count: 0 })),
  };
}

export const useCalendarFeedKey = ({ readKeys }: CalendarStores): string =>
  useStore(readKeys, ({ feedKey }) => feedKey);
export const useCalendarListKey = ({ readKeys }: CalendarStores): string =>
  useStore(readKeys, ({ listKey }) => listKey);
