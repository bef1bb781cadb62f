import { parseDate } from '@internationalized/date';
import { readInstant } from '../datetime/datetime-field';
import type { CalendarEvent } from './calendar-event';
import { dayKeyOf, dayNumberIn, dayNumberOf, startOfDayIn } from './zone-days';

export interface EventDays {
  /** The numbers of its first and last day, as in `dayNumberIn`. */
  first: number;
  last: number;
  /** In milliseconds, for sorting. */
  start: number;
}

export interface DayGroup {
  key: string;
  /** The start of the day. */
  date: Date;
  /** Sorted by their start. */
  events: CalendarEvent[];
}

/**
 * The days from an event's start to its end. An end at the start of a day includes that whole day, because a date
 * picker stores a day without a time like this. Null if the start cannot be parsed.
 */
export function eventDaysOf(event: CalendarEvent, zone: string): EventDays | null {
  const kept = placed.get(event);
  if (kept?.zone === zone) return kept.days;
  const days = readDays(event, zone);
  placed.set(event, { zone, days });
  return days;
}

/** Which of `dayKeys` belong to the event. It never lists all days of the event, which may last a thousand years. */
export function eventDayKeysOf(event: CalendarEvent, zone: string, dayKeys: readonly string[]): string[] {
  const days = eventDaysOf(event, zone);
  if (!days) return [];
  return dayKeys.filter((key) => dayNumberOf(key) >= days.first && dayNumberOf(key) <= days.last);
}

/** The events of each day from `from` until before `to`. Days without events are left out. */
export function groupByDay(events: readonly CalendarEvent[], from: Date, to: Date, zone: string): DayGroup[] {
  const [firstDay, lastDay] = [dayNumberIn(from, zone), dayNumberIn(to, zone) - 1];
  const groups = new Map<number, CalendarEvent[]>();
  for (const { event, days } of eventsAmong(events, firstDay, lastDay, zone)) {
    const last = Math.min(days.last, lastDay);
    for (let day = Math.max(days.first, firstDay); day <= last; day += 1) {
      const group = groups.get(day);
      if (group) group.push(event);
      else groups.set(day, [event]);
    }
  }
  return [...groups]
    .toSorted(([a], [b]) => a - b)
    .map(([day, dayEvents]) => {
      const key = dayKeyOf(day);
      return { key, date: startOfDayIn(parseDate(key), zone), events: dayEvents };
    });
}

/** The events on any of these days, sorted by their start. Events with the same start keep their order. */
export function eventsAmong(
  events: readonly CalendarEvent[],
  firstDay: number,
  lastDay: number,
  zone: string,
): { event: CalendarEvent; days: EventDays }[] {
  return events
    .flatMap((event) => {
      const days = eventDaysOf(event, zone);
      return days && days.first <= lastDay && days.last >= firstDay ? [{ event, days }] : [];
    })
    .toSorted((a, b) => a.days.start - b.days.start);
}

/**
 * The computed days of each event. They are slow to compute, and a drag needs those of the whole month at every step.
 */
const placed = new WeakMap<CalendarEvent, { zone: string; days: EventDays | null }>();

function readDays({ start, end }: CalendarEvent, zone: string): EventDays | null {
  const startsAt = readInstant(start);
  if (!startsAt) return null;
  const first = dayNumberIn(startsAt, zone);
  const endsAt = end === null ? null : readInstant(end);
  return {
    first,
    last: endsAt ? Math.max(first, dayNumberIn(endsAt, zone)) : first,
    start: startsAt.getTime(),
  };
}
