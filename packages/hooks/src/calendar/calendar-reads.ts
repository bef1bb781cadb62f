import { changedEvent } from '@velmora/core/calendar/changed-event';
import type { RowPatches } from '@velmora/core/custom-data/row/row-patch';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { readCalendarFeed, type CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { createReportedFeed, type CalendarFeed } from '@velmora/core/calendar/reported-feed';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { usePatches } from '../custom-data/unsaved-rows/use-shown-rows';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { readMovedInEvents } from './moved-in-events';
import type { SeenRows } from './seen-rows';
import type { StayingEvents } from './staying-events';

export interface CalendarReadsParts {
  http: HttpClient;
  /** The filters and views for a request that is sent now. */
  scope(): CalendarScope;
  seenRows: SeenRows;
  /** The 日期時間 field that contains the time of an event. */
  fieldOf(fieldId: number): CustomTableField | undefined;
  unsaved: Pick<UnsavedRows, 'store'>;
  /** What the titles of a view's events show. */
  titlePicksOf(viewId: string): readonly string[];
  staying: Pick<StayingEvents, 'addTo'>;
}

/** By id, the rows that were saved, and when. */
type SavedRows = ReadonlyMap<string, { row: CustomDataRow; at: number }>;

/** Reads events. The components store what they show. */
export interface CalendarReads {
  feed: CalendarFeed;
  /** Must be called with each saved row, because the events on the screen may have been read before. */
  saved(row: CustomDataRow): void;
  /** Returns the events with the changes that were saved since they were read, and those that are being saved. */
  withChanges(events: CalendarEvent[], saved?: SavedRows, patches?: RowPatches): CalendarEvent[];
  savedRows: StoreApi<{ rows: SavedRows }>;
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
  titlePicksOf,
  staying,
}: CalendarReadsParts): CalendarReads {
  const withinItsDay = (event: CalendarEvent): CalendarEvent => {
    const isWithinDay = fieldOf(event.extendedProps.fieldId)?.datetime_same_day === true;
    return isWithinDay ? { ...event, extendedProps: { ...event.extendedProps, isWithinDay } } : event;
  };
  const savedRows = createStore<{ rows: SavedRows }>(() => ({ rows: new Map() }));
  /** Counts the reads and the saves, in the order in which they were sent or have ended. */
  let moment = 0;
  const readAt = new WeakMap<CalendarEvent, number>();
  const answers = createLatestGate();
  const feedKept = createStore(() => ({ notKept: false }));
  const rereads = createStore(() => ({ count: 0 }));

  const { feed, store: feedFailed } = createReportedFeed(
    async (start, end) => {
      const asked = scope();
      const isNewest = answers.begin();
      const sentAt = ++moment;
      const [{ events: answered, notKept }, movedIn] = await Promise.all([
        readCalendarFeed(http, { start, end, ...asked }),
        readMovedInEvents(http, { start, end }, asked, unsaved.store.getState().patches),
      ]);
      const ids = new Set(answered.map(({ id }) => id));
      const events = [...answered, ...movedIn.filter(({ id }) => !ids.has(id))];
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
      const read = staying.addTo(events.map(withinItsDay), start, end);
      for (const event of read) readAt.set(event, sentAt);
      return read;
    },
    (error) => messageForPerson(error, CALENDAR_WORDS.feedFailed),
  );

  return {
    feed,
    savedRows,
    saved(row) {
      moment++;
      savedRows.setState(({ rows }) => ({ rows: new Map(rows).set(row.id, { row, at: moment }) }));
    },
    withChanges(events, rows = savedRows.getState().rows, patches = unsaved.store.getState().patches) {
      if (rows.size + patches.size === 0) return events;
      return events.flatMap((event) => {
        const { rowId, viewId } = event.extendedProps;
        const saved = rows.get(rowId);
        const changes = [
          saved && saved.at > (readAt.get(event) ?? 0) ? saved.row : undefined,
          patches.get(rowId),
        ];
        return (
          changes.reduce<CalendarEvent | null>(
            (shown, patch) => (shown && patch ? changedEvent(shown, patch, titlePicksOf(viewId)) : shown),
            event,
          ) ?? []
        );
      });
    },
    feedFailed,
    feedKept,
    rereads,
    readAgain: () => rereads.setState(({ count }) => ({ count: count + 1 })),
  };
}

/** Returns `withChanges`, as a new function whenever it may return something else. */
export function useEventChanges(
  { savedRows, withChanges }: CalendarReads,
  unsaved: Pick<UnsavedRows, 'store'>,
): (events: CalendarEvent[]) => CalendarEvent[] {
  const rows = useStore(savedRows, (state) => state.rows);
  const patches = usePatches(unsaved);
  return useMemo(() => (events) => withChanges(events, rows, patches), [withChanges, rows, patches]);
}

export const useRereads = ({ rereads }: CalendarReads): number => useStore(rereads, ({ count }) => count);
export const useFeedFailed = ({ feedFailed }: CalendarReads): string =>
  useStore(feedFailed, ({ failed }) => failed);
export const useFeedNotKept = ({ feedKept }: CalendarReads): boolean =>
  useStore(feedKept, ({ notKept }) => notKept);
