import { fromDate, parseDate, toCalendarDateTime, type CalendarDate } from '@internationalized/date';

/*
 * Days in a time zone. A day is identified by its key, such as "2026-10-08", or by its number, counted from 1 January
 * 1970. Keys can be sorted as texts. An instant is a `Date`.
 */

const DAY_MS = 86_400_000;

export const dayNumberOf = (key: string): number => Date.parse(key) / DAY_MS;
export const dayKeyOf = (day: number): string => new Date(day * DAY_MS).toISOString().slice(0, 10);

/** The number of the day on which an instant falls. */
export function dayNumberIn(instant: Date, zone: string): number {
  return Math.floor((instant.getTime() + fromDate(instant, zone).offset) / DAY_MS);
}

export const dayKeyIn = (instant: Date, zone: string): string => dayKeyOf(dayNumberIn(instant, zone));

/** Midnight, or the first moment of a day on which the clock skips midnight. */
export const startOfDayIn = (day: CalendarDate, zone: string): Date => day.toDate(zone);

/** Whether an instant is the start of a day, which is what a date picker stores for a day without a time. */
export function isDayAlone(instant: Date, zone: string): boolean {
  const start = startOfDayIn(parseDate(dayKeyIn(instant, zone)), zone);
  return start.getTime() === instant.getTime();
}

const HOUR_MS = 3_600_000;

/** The usual end of an event: an hour after its start, but on the same day. An end at midnight would add the next day. */
export function hourLaterIn(start: Date, zone: string): Date {
  const nextDay = startOfDayIn(parseDate(dayKeyOf(dayNumberIn(start, zone) + 1)), zone);
  return new Date(Math.min(start.getTime() + HOUR_MS, nextDay.getTime() - 60_000));
}

/** The number of days from the first key to the second. */
const dayShiftOf = (fromKey: string, toKey: string): number => dayNumberOf(toKey) - dayNumberOf(fromKey);

/** The two days and all days between them. They may be given in either order. */
export function dayKeysBetween(anchorKey: string, focusKey: string): string[] {
  const [first, last] = anchorKey <= focusKey ? [anchorKey, focusKey] : [focusKey, anchorKey];
  return Array.from({ length: dayShiftOf(first, last) + 1 }, (_, index) =>
    dayKeyOf(dayNumberOf(first) + index),
  );
}

/**
 * The same time of day, some days later. A day without a time stays one even where the clock skips midnight. That day
 * starts at 01:00, which would otherwise be carried over to the other days.
 */
export function addDaysIn(instant: Date, days: number, zone: string): Date {
  if (days === 0) return instant;
  if (isDayAlone(instant, zone)) {
    return startOfDayIn(parseDate(dayKeyOf(dayNumberIn(instant, zone) + days)), zone);
  }
  return toCalendarDateTime(fromDate(instant, zone)).add({ days }).toDate(zone);
}
