import { resetLocalTimeZone } from '@internationalized/date';
import { calendarNewRow, type CalendarNewRow } from '@velmora/core/calendar/calendar-new-row';
import { calendarFeedKey, calendarListKey } from '@velmora/core/calendar/calendar-rereads';
import type { CalendarScope } from '@velmora/core/calendar/calendar-requests';
import type { WeekStart } from '@velmora/core/datetime/calendar-grid';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { siteNow } from '@velmora/core/time/site-time';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createTrashedRowBoxStore,
  trashedRowStepsOver,
  type TrashedRowBoxStore,
} from '../custom-data/trashed-row-box';
import { createPickedViews, type PickedViews } from '../table-view/picks/picked-views';
import { createCalendarReads, type CalendarReads } from './calendar-reads';
import type { NewRowFromMenu } from '../table-view/new-row-request';
import { createRowBox, removalsOver, type RowBox } from '../table-view/row-box';
import { createEventMoves, type EventMoves } from './event-moves';
import { createNewEvent, type NewEvent } from './new-event';
import { createRowPlaces } from './row-places';
import { createSeenRows } from './seen-rows';
import { createUndatedList, type UndatedList } from './undated-list';
import { createRowsPage, type RowsPage, type RowsPageParts } from '../table-view/rows-page';

export interface CalendarParts extends RowsPageParts {
  /** The time zone and the first day of the week. A visit begins again if they change. */
  zone: string;
  weekStart: WeekStart;
  /** The id of the page's socket connection, so that the site does not report this page's own changes back to it. */
  socketId?(): string | null;
  now?(): Date;
}

/** Everything on which the reads depend, as texts. When a text changes, the data must be read again. */
export interface ReadKeys {
  feedKey: string;
  /** Like `feedKey`, but does not depend on which views are selected. */
  listKey: string;
}

/** The state of one visit of the 行事曆. Components select single values from the stores and call the functions. */
export interface CalendarStores
  extends RowsPage<'calendar'>, Omit<PickedViews<CalendarView, string[]>, 'filterWire'> {
  zone: string;
  weekStart: WeekStart;

  /** Components read their events again when these keys change. */
  readKeys: StoreApi<ReadKeys>;
  /** Returns the current key. */
  feedKey(): string;
  /** Must be called when something may have changed on which the reads depend. */
  checkReadKeys(): void;
  reads: CalendarReads;
  undated: UndatedList;
  /** Reads the events and the rows without a date again. */
  refreshAll(): void;

  rowBox: RowBox<'calendar'>;
  trashedBox: TrashedRowBoxStore;
  /** Called when an event or a row without a date is clicked. */
  openClicked(rowId: string, title: string | null, viewId: string): Promise<void>;
  newEvent: NewEvent;
  newRow(): CalendarNewRow;
  newRowFromMenu: NewRowFromMenu;
  eventMoves: EventMoves;
}

/** Sends no requests. The visit begins with `startCalendar`. */
export function createCalendarStores(parts: CalendarParts): CalendarStores {
  const { http, zone, weekStart } = parts;
  const now = parts.now ?? siteNow;
  const socketId = parts.socketId ?? (() => null);
  // The date library caches the time zone of the device, which may have changed since the last visit.
  resetLocalTimeZone();

  const checkReadKeys = () => {
    const feedKey = feedKeyNow();
    if (feedKey === readKeys.getState().feedKey) return;
    places.forget();
    readKeys.setState({ feedKey, listKey: calendarListKey(scope()) });
  };

  const base = createRowsPage('calendar', parts, checkReadKeys);
  const { page, isOnline, warn, tellRefusal } = base;
  const { views, tables, tableList, rowState, unsaved } = page;
  const { filterWire, ...picked } = createPickedViews(page, parts, {
    changed: checkReadKeys,
    scopeOf: (viewIds) => [...viewIds],
  });
  const { pick } = picked;
  const scope = (): CalendarScope => ({
    viewIds: pick.getState().readScope(),
    filter: filterWire(),
    rowState: rowState.getState().picked,
  });
  const feedKeyNow = () => calendarFeedKey(scope());
  const readKeys = createStore<ReadKeys>(() => ({
    feedKey: feedKeyNow(),
    listKey: calendarListKey(scope()),
  }));

  const seenRows = createSeenRows();
  const fieldOf = (fieldId: number) =>
    tables().flatMap(({ fields }) => fields.filter(({ id }) => id === fieldId))[0];
  const places = createRowPlaces(unsaved, (viewId) => views().find(({ id }) => id === viewId), fieldOf);
  const undated = createUndatedList({ http, scope, seenRows, places });
  const reads = createCalendarReads({
    http,
    scope,
    seenRows,
    fieldOf,
    unsaved,
    places,
    shownViews: () => pick.getState().shownViews(),
  });
  const refreshAll = () => {
    reads.readAgain();
    void undated.rereadQuietly();
  };

  const takeOff = (rowId: string, step: (rowId: string) => Promise<void>) =>
    step(rowId).catch(tellRefusal).then(refreshAll);
  const trashedBox = createTrashedRowBoxStore({ steps: trashedRowStepsOver(http), run: takeOff });
  const rowBox: RowBox<'calendar'> = createRowBox(base, {
    created: places.saved,
    saved: places.saved,
    closed: refreshAll,
    remove: removalsOver(http, takeOff),
  });
  rowBox.store.subscribe(() => trashedBox.getState().close());

  const newRow = () =>
    calendarNewRow({
      views: views(),
      tables: tables(),
      rowState: rowState.getState().picked,
      isKnown: !tableList.getState().isFromDevice,
      isOnline: isOnline(),
    });

  const newEvent = createNewEvent({
    zone,
    now,
    viewsForNewRows: () => newRow().viewsForNewRows,
    pickedIds: () => pick.getState().activeViewIds,
    mayOpen: () => rowState.getState().picked === 'rows' && rowBox.store.getState().row === null,
    open: (view, range) => rowBox.openNew(view, { calendar: { range, fieldId: view.calendar_field_id } }),
  });

  return {
    ...page,
    ...picked,
    zone,
    weekStart,

    readKeys,
    feedKey: feedKeyNow,
    checkReadKeys,
    reads,
    undated,
    refreshAll,

    rowBox,
    trashedBox,
    async openClicked(rowId, title, viewId) {
      // The rows on the screen may have been read before another Row State was selected, so the one with which this row
      // was read is used.
      if ((seenRows.stateOf(rowId) ?? rowState.getState().picked) !== 'trash') {
        const opening = await rowBox.openLinked(rowId, viewId, title ?? seenRows.titleOf(rowId) ?? '');
        // The row may have been deleted.
        if (opening === 'no-view' || rowBox.store.getState().unreadKey === rowId) refreshAll();
        return;
      }
      trashedBox.getState().open({
        id: rowId,
        title: title ?? seenRows.titleOf(rowId),
        shows_title: true,
        can_delete_forever: seenRows.deletesForever(rowId),
      });
    },
    newEvent,
    newRow,
    newRowFromMenu: {
      asking: newEvent,
      refusal: () => newRow().blockedBy,
      start: () => newEvent.getState().startBlank(),
    },
    eventMoves: createEventMoves({ http, unsaved, socketId, warn }),
  };
}

export const useCalendarFeedKey = ({ readKeys }: CalendarStores): string =>
  useStore(readKeys, ({ feedKey }) => feedKey);
export const useCalendarListKey = ({ readKeys }: CalendarStores): string =>
  useStore(readKeys, ({ listKey }) => listKey);
