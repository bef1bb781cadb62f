import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { readCalendarFeed, type CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { createReportedFeed, type CalendarFeed } from '@velmora/core/calendar/reported-feed';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SeenRows } from './seen-rows';
import type { StayingEvents } from './staying-events';

export interface CalendarReadsParts {
  http: HttpClient;
  /** The filters and views for a request that is sent now. */
  scope(): CalendarScope;
  seenRows: SeenRows;
  /** The 日期時間 field that contains the time of an event. */
  fieldOf(fieldId: number): CustomTableField | undefined;
  /** Applies moves that are not saved yet to the events of a response. */
  withMoves(events: CalendarEvent[]): CalendarEvent[];
  staying: Pick<StayingEvents, 'addTo'>;
}

/** Reads events. The components store what they show. */
export interface CalendarReads {
  feed: CalendarFeed;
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
  withMoves,
  staying,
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
      const { events, notKept } = await readCalendarFeed(http, { start, end, ...asked });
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
      return staying.addTo(withMoves(events.map(withinItsDay)), start, end);
    },
    (error) => messageForPerson(error, CALENDAR_WORDS.feedFailed),
  );

  return {
    feed,
    feedFailed,
    feedKept,
    rereads,
    readAgain: () => rereads.setState(({ count }) => ({ count: count + 1 })),
  };
}

export const useRereads = ({ rereads }: CalendarReads): number => useStore(rereads, ({ count }) => count);
export const useFeedFailed = ({ feedFailed }: CalendarReads): string =>
  useStore(feedFailed, ({ failed }) => failed);
export const useFeedNotKept = ({ feedKept }: CalendarReads): boolean =>
  useStore(feedKept, ({ notKept }) => notKept);
