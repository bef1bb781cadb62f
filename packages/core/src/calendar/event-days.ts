import { parseDate } from '@internationalized/date';
import { readInstant } from '../datetime/datetime-field';
import type { CalendarEvent } from './calendar-event';
import { dayKeyOf, dayNumberIn, dayNumberOf, startOfDayIn } from './zone-days';

export interface EventDays {
  /** The numbers of its first and its last day. */
  first: number;
  last: number;
  /** In milliseconds, to order events by. */
  start: number;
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
export function eventDaysOf(event: CalendarEvent, zone: string): EventDays | null {
  const kept = placed.get(event);
  if (kept?.zone === zone) return kept.days;
  const days = readDays(event, zone);
  placed.set(event, { zone, days });
  return days;
}

/** Which of `dayKeys` the event touches. It never lists all its days, because an event may last a thousand years. */
export function eventDayKeysOf(event: CalendarEvent, zone: string, dayKeys: readonly string[]): string[] {
  const days = eventDaysOf(event, zone);
  if (!days) return [];
  return dayKeys.filter((key) => dayNumberOf(key) >= days.first && dayNumberOf(key) <= days.last);
}

/** The events of each day from the day of `from` on and before the day of `to`. Days without events are left out. */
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

/** The events on any of these days, by their start. Those that start together keep their order. */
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

/** The days of each event. Working them out is slow, and a drag needs those of the whole month at every step. */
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
