import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { readCalendarFeed, type CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { createReportedFeed, type CalendarFeed } from '@velmora/core/calendar/reported-feed';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { usePatches } from '../custom-data/unsaved-rows/use-shown-rows';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { readMovedRows } from './moved-rows';
import { isEvent, type RowPlaces } from './row-places';
import type { SeenRows } from './seen-rows';
import type { UndatedList, UndatedListState } from './undated-list';

export interface CalendarReadsParts {
  http: HttpClient;
  /** The filters and views for a request that is sent now. */
  scope(): CalendarScope;
  seenRows: SeenRows;
  /** The 日期時間 field that contains the time of an event. */
  fieldOf(fieldId: number): CustomTableField | undefined;
  unsaved: Pick<UnsavedRows, 'store'>;
  places: RowPlaces;
  shownViews(): readonly CalendarView[];
}

/** Reads events. The components store what they show. */
export interface CalendarReads {
  feed: CalendarFeed;
  places: RowPlaces;
  /** Returns the events with the changes that were saved since they were read, and those that are being saved. */
  withChanges: RowPlaces['events'];
  /** The error message of the newest read, or an empty text. */
  feedFailed: StoreApi<{ failed: string }>;
  /** Whether some of the requested days are missing on the device. Only set offline. */
  feedKept: StoreApi<{ notKept: boolean }>;
  /** When `count` changes, components read their events again and keep showing the old ones until then. */
  rereads: StoreApi<{ count: number }>;
  readAgain(): void;
}

export function createCalendarReads({
  http,
  scope,
  seenRows,
  fieldOf,
  unsaved,
  places,
  shownViews,
}: CalendarReadsParts): CalendarReads {
  const withinItsDay = (event: CalendarEvent): CalendarEvent => {
    const isWithinDay = fieldOf(event.extendedProps.fieldId)?.datetime_same_day === true;
    return isWithinDay ? { ...event, extendedProps: { ...event.extendedProps, isWithinDay } } : event;
  };
  const answers = createLatestGate();
  const feedKept = createStore(() => ({ notKept: false }));
  const rereads = createStore(() => ({ count: 0 }));

  const { feed, store: feedFailed } = createReportedFeed(
    async (start, end) => {
      const asked = scope();
      const isNewest = answers.begin();
      const ended = places.reading('events');
      const [{ events: answered, notKept }, moved] = await Promise.all([
        readCalendarFeed(http, { start, end, ...asked }),
        readMovedRows(http, { start, end }, asked, unsaved.store.getState().patches, shownViews()),
      ]);
      const ids = new Set(answered.map(({ id }) => id));
      const events = [...answered, ...moved.filter(isEvent).filter(({ id }) => !ids.has(id))].map(
        withinItsDay,
      );
      if (isNewest() && notKept !== feedKept.getState().notKept) feedKept.setState({ notKept });
      // Several periods may be shown at once, so the rows of older reads are stored too.
      seenRows.note(
        asked.rowState,
        events.map(({ title, extendedProps: { rowId, canDeleteForever } }) => ({
          rowId,
          title,
          deletesForever: canDeleteForever,
        })),
      );
      ended([...moved, ...events], events);
      return events;
    },
    (error) => messageForPerson(error, CALENDAR_WORDS.feedFailed),
  );

  return {
    feed,
    places,
    withChanges: places.events,
    feedFailed,
    feedKept,
    rereads,
    readAgain: () => rereads.setState(({ count }) => ({ count: count + 1 })),
  };
}

/** Returns `withChanges`, as a new function whenever it may return something else. */
export function useEventChanges(
  { places }: CalendarReads,
  unsaved: Pick<UnsavedRows, 'store'>,
): (events: CalendarEvent[]) => CalendarEvent[] {
  const state = useStore(places.store);
  const patches = usePatches(unsaved);
  return useMemo(() => (events) => places.events(events, state, patches), [places, state, patches]);
}

/** The rows without a date, with the same changes. */
export function useUndated(
  { store }: UndatedList,
  { places }: CalendarReads,
  unsaved: Pick<UnsavedRows, 'store'>,
): UndatedListState {
  const list = useStore(store);
  const state = useStore(places.store);
  const patches = usePatches(unsaved);
  return useMemo(() => {
    const rows = places.undated(list.rows, state, patches);
    const added = rows.length - list.rows.length;
    return { ...list, rows, lineCount: list.lineCount === null ? null : list.lineCount + added };
  }, [places, list, state, patches]);
}

export const useRereads = ({ rereads }: CalendarReads): number => useStore(rereads, ({ count }) => count);
export const useFeedFailed = ({ feedFailed }: CalendarReads): string =>
  useStore(feedFailed, ({ failed }) => failed);
export const useFeedNotKept = ({ feedKept }: CalendarReads): boolean =>
  useStore(feedKept, ({ notKept }) => notKept);
