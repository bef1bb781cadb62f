import { parseDate } from '@internationalized/date';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import { groupByDay } from '@velmora/core/calendar/event-days';
import { addDaysIn, dayKeyIn, startOfDayIn } from '@velmora/core/calendar/zone-days';
import { siteNow } from '@velmora/core/time/site-time';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** How many days are read at once. */
const STEP_DAYS = 42;
/** About a year. Reading stops after this many steps without an event. */
const MOST_EMPTY_STEPS = 9;

export interface ScheduleWindowState {
  /** By id. */
  events: ReadonlyMap<string, CalendarEvent>;
  /** The start of the first day, and the start of the day after the last one. */
  from: Date;
  to: Date;
  loading: boolean;
  /** The reason why the last read failed, or an empty text. */
  failed: string;
  /** True once the first read has succeeded or failed. */
  settled: boolean;
  /**
   * Why later days are only read on request: the last year of the window contains no event, or the device has not stored
   * all of its last days. Null if they are read as soon as the end of the list is visible.
   */
  endedBy: 'no-events' | 'not-stored' | null;

  // Each resolves when its reads have ended, or at once if another call is still reading.
  /** Reads the first part of the window. Later calls only end the effect of `stop`. */
  start(): Promise<void>;
  /** Stops adding days to the window. */
  stop(): void;
  /** Both extend the window until it contains more events, or by about a year. They do nothing during a read. */
  loadForward(): Promise<void>;
  loadBackward(): Promise<void>;
  /** Reads the whole window again, after a running read. */
  reload(): Promise<void>;
}

export type ScheduleWindow = StoreApi<ScheduleWindowState>;

export interface ScheduleWindowParts {
  /** Called at the start of each read. */
  feed(): CalendarFeed;
  /** Whether the last response of the feed was complete. Offline, some days may be missing. */
  isComplete?(): boolean;
  zone: string;
  now?(): Date;
  /** How many days before today the window starts. */
  daysBefore?: number;
}

/** The days of a list that can be extended at both ends, and their events. */
export function createScheduleWindow(parts: ScheduleWindowParts): ScheduleWindow {
  const { feed, isComplete = () => true, zone, now = siteNow, daysBefore = 0 } = parts;
  const today = startOfDayIn(parseDate(dayKeyIn(now(), zone)), zone);

  return createStore<ScheduleWindowState>((set, get) => {
    /** True if the whole window must be read before it is extended: at first, and after a failed read or `reload`. */
    let needsWholeRead = true;
    /** True if `reload` was called during the running read, whose response is therefore outdated. */
    let isReloadRequested = false;
    let isStopped = false;
    let first: Promise<void> | null = null;

    const eventsOf = async (from: Date, to: Date) => {
      const events = await feed()(from.toISOString(), to.toISOString());
      return new Map(events.map((event) => [event.id, event]));
    };

    async function readWholeWindow() {
      if (!needsWholeRead) return;
      const events = await eventsOf(get().from, get().to);
      if (isReloadRequested) return;
      needsWholeRead = false;
      set({ events, ...(get().endedBy === 'not-stored' && isComplete() && { endedBy: null }) });
    }

    async function grow(direction: 1 | -1) {
      for (let step = 0; step < MOST_EMPTY_STEPS && !isStopped; step += 1) {
        const { from, to, events } = get();
        const next = addDaysIn(direction === 1 ? to : from, direction * STEP_DAYS, zone);
        const [start, end] = direction === 1 ? [to, next] : [next, from];
        const found = await eventsOf(start, end);
        set(direction === 1 ? { to: next } : { from: next });
        if (isReloadRequested) return;
        set({ events: new Map([...events, ...found]) });
        if (!isComplete()) {
          if (direction === 1) set({ endedBy: 'not-stored' });
          return;
        }
        // An event without a valid start is on no day.
        if (groupByDay([...found.values()], start, end, zone).length > 0) return;
      }
      if (direction === 1 && !isStopped) set({ endedBy: 'no-events' });
    }

    async function read(direction?: 1 | -1) {
      if (get().loading) return;
      let growth = direction;
      do {
        isReloadRequested = false;
        set({ loading: true, failed: '', ...(growth === 1 && { endedBy: null }) });
        try {
          await readWholeWindow();
          if (growth && !needsWholeRead) await grow(growth);
        } catch (error) {
          set({ failed: error instanceof Error ? error.message : CALENDAR_WORDS.feedFailed });
        }
        growth = undefined;
      } while (isReloadRequested);
      set({ loading: false, settled: true });
    }

    return {
      events: new Map(),
      from: addDaysIn(today, -daysBefore, zone),
      to: addDaysIn(today, STEP_DAYS, zone),
      loading: false,
      failed: '',
      settled: false,
      endedBy: null,
      start() {
        isStopped = false;
        return (first ??= read());
      },
      stop() {
        isStopped = true;
      },
      loadForward: () => read(1),
      loadBackward: () => read(-1),
      reload() {
        needsWholeRead = true;
        isReloadRequested = true;
        return read();
      },
    };
  });
}
