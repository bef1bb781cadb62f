import { parseDate } from '@internationalized/date';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import { groupByDay } from '@velmora/core/calendar/event-days';
import { addDaysIn, dayKeyIn, startOfDayIn } from '@velmora/core/calendar/zone-days';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** How many days one read takes. */
const STEP_DAYS = 42;
/** About a year. No read goes on further by itself without having found an event. */
const MOST_EMPTY_STEPS = 9;

export interface ScheduleWindowState {
  /** By their ids. */
  events: ReadonlyMap<string, CalendarEvent>;
  /** The first moments of two days. The window ends before the second. */
  from: Date;
  to: Date;
  loading: boolean;
  /** Why the last read failed, else empty. */
  failed: string;
  /** The first read has ended, with or without an answer. */
  settled: boolean;
  /** The last year of the window holds no event, so later days are read only when they are asked for. */
  isQuiet: boolean;

  // Each resolves when its reads have ended. Only one read is under way at a time.
  /** Reads the first window, once. */
  start(): Promise<void>;
  /** The window grows no further. */
  stop(): void;
  /** Both widen the window until it holds more events. Neither does anything while a read is under way. */
  loadForward(): Promise<void>;
  loadBackward(): Promise<void>;
  /** Reads the whole window again, after the read under way. */
  reload(): Promise<void>;
}

export type ScheduleWindow = StoreApi<ScheduleWindowState>;

export interface ScheduleWindowParts {
  /** Called when a read begins. */
  feed(): CalendarFeed;
  zone: string;
  now?(): Date;
  /** How far before today the window begins. */
  daysBefore?: number;
}

/** The days of a list that grows at both ends, and their events. */
export function createScheduleWindow(parts: ScheduleWindowParts): ScheduleWindow {
  const { feed, zone, now = () => new Date(), daysBefore = 0 } = parts;
  const today = startOfDayIn(parseDate(dayKeyIn(now(), zone)), zone);

  return createStore<ScheduleWindowState>((set, get) => {
    /** The whole window must be read before it grows: for the first time, or again after a failed read or `reload`. */
    let isOwed = true;
    /** `reload` was called during the read under way, so the answer of that read is outdated. */
    let isAskedAnew = false;
    let isStopped = false;
    let first: Promise<void> | null = null;

    const eventsOf = async (from: Date, to: Date) => {
      const events = await feed()(from.toISOString(), to.toISOString());
      return new Map(events.map((event) => [event.id, event]));
    };

    async function readOwed() {
      if (!isOwed) return;
      const events = await eventsOf(get().from, get().to);
      if (isAskedAnew) return;
      isOwed = false;
      set({ events });
    }

    async function grow(direction: 1 | -1) {
      for (let step = 0; step < MOST_EMPTY_STEPS && !isStopped; step += 1) {
        const { from, to, events } = get();
        const next = addDaysIn(direction === 1 ? to : from, direction * STEP_DAYS, zone);
        const [start, end] = direction === 1 ? [to, next] : [next, from];
        const found = await eventsOf(start, end);
        set(direction === 1 ? { to: next } : { from: next });
        if (isAskedAnew) return;
        set({ events: new Map([...events, ...found]) });
        // An event without a readable start is on no day.
        if (groupByDay([...found.values()], start, end, zone).length > 0) return;
      }
      if (direction === 1 && !isStopped) set({ isQuiet: true });
    }

    async function read(direction?: 1 | -1) {
      if (get().loading) return;
      let growth = direction;
      do {
        isAskedAnew = false;
        set({ loading: true, failed: '', ...(growth === 1 && { isQuiet: false }) });
        try {
          await readOwed();
          if (growth && !isOwed) await grow(growth);
        } catch (error) {
          set({ failed: error instanceof Error ? error.message : CALENDAR_WORDS.feedFailed });
        }
        growth = undefined;
      } while (isAskedAnew);
      set({ loading: false, settled: true });
    }

    return {
      events: new Map(),
      from: addDaysIn(today, -daysBefore, zone),
      to: addDaysIn(today, STEP_DAYS, zone),
      loading: false,
      failed: '',
      settled: false,
      isQuiet: false,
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
        isOwed = true;
        isAskedAnew = true;
        return read();
      },
    };
  });
}
