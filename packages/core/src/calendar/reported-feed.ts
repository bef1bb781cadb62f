import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLatestGate } from '../async/latest-gate';
import type { CalendarEvent } from './calendar-event';

/** Reads the events between two instants in ISO 8601. */
export type CalendarFeed = (start: string, end: string) => Promise<CalendarEvent[]>;

export interface ReportedFeed {
  /** Rejects with an error whose message can be shown to the person. */
  feed: CalendarFeed;
  /** The error message of the newest read. Empty while it runs, and after it has succeeded. */
  store: StoreApi<{ failed: string }>;
}

export function createReportedFeed(read: CalendarFeed, lineOf: (error: unknown) => string): ReportedFeed {
  const reads = createLatestGate();
  const store = createStore(() => ({ failed: '' }));
  return {
    store,
    async feed(start, end) {
      const isNewest = reads.begin();
      store.setState({ failed: '' });
      try {
        return await read(start, end);
      } catch (cause) {
        const failed = lineOf(cause);
        if (isNewest()) store.setState({ failed });
        throw new Error(failed, { cause });
      }
    },
  };
}
