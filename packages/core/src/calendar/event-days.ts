import { parseDate } from '@internationalized/date';
import { readInstant } from '../datetime/datetime-field';
import type { CalendarEvent } from './calendar-event';
import { dayKeyOf, dayNumberIn, dayNumberOf, startOfDayIn } from './zone-days';

/** The numbers of an event's first and last day. */
export interface DaySpan {
  first: number;
  last: number;
}

export interface DayGroup {
  key: string;
  /** The day's first moment. */
  date: Date;
  /** By their start. */
  events: CalendarEvent[];
}

/**
 * Every day that an event touches, from its start to its end. An end at the first moment of a day means the whole of
 * that day, since this is how a date picker stores a day without a time. Null if the start cannot be read.
 */
export function eventDaysOf(event: CalendarEvent, zone: string): DaySpan | null {
  const kept = spans.get(event);
  if (kept?.zone === zone) return kept.span;
  const span = readSpan(event, zone);
  spans.set(event, { zone, span });
  return span;
}

/** Those of the days on which the event is. They are handed in, since an event may last a thousand years. */
export function eventDayKeysOf(event: CalendarEvent, zone: string, dayKeys: readonly string[]): string[] {
  const span = eventDaysOf(event, zone);
  if (!span) return [];
  return dayKeys.filter((key) => dayNumberOf(key) >= span.first && dayNumberOf(key) <= span.last);
}

/** The events of each day from the day of `from` on and before the day of `to`. Days without events are left out. */
export function groupByDay(events: readonly CalendarEvent[], from: Date, to: Date, zone: string): DayGroup[] {
  const [firstDay, stopDay] = [dayNumberIn(from, zone), dayNumberIn(to, zone)];
  const days = new Map<number, CalendarEvent[]>();
  for (const event of eventsByStart(events)) {
    const span = eventDaysOf(event, zone);
    if (!span) continue;
    const lastDay = Math.min(span.last, stopDay - 1);
    for (let day = Math.max(span.first, firstDay); day <= lastDay; day += 1) {
      const group = days.get(day);
      if (group) group.push(event);
      else days.set(day, [event]);
    }
  }
  return [...days]
    .toSorted(([a], [b]) => a - b)
    .map(([day, dayEvents]) => {
      const key = dayKeyOf(day);
      return { key, date: startOfDayIn(parseDate(key), zone), events: dayEvents };
    });
}

export const startOf = (event: CalendarEvent): number => readInstant(event.start)?.getTime() ?? Number.NaN;

/** Events that start together keep their order. */
export function eventsByStart(events: readonly CalendarEvent[]): CalendarEvent[] {
  return events
    .map((event) => ({ event, start: startOf(event) }))
    .filter(({ start }) => !Number.isNaN(start))
    .toSorted((a, b) => a.start - b.start)
    .map(({ event }) => event);
}

/** A drag lays the whole month out at every step, and an instant is slow to place in a zone. */
const spans = new WeakMap<CalendarEvent, { zone: string; span: DaySpan | null }>();

function readSpan({ start, end }: CalendarEvent, zone: string): DaySpan | null {
  const startsAt = readInstant(start);
  if (!startsAt) return null;
  const first = dayNumberIn(startsAt, zone);
  const endsAt = end === null ? null : readInstant(end);
  return { first, last: endsAt ? Math.max(first, dayNumberIn(endsAt, zone)) : first };
}
