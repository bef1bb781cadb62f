import { fromDate, parseDate, toCalendarDateTime, type CalendarDate } from '@internationalized/date';

/*
 * Days of a zone. A day is known by its key, "2026-10-08", whose order as a text is that of the days, or by its number,
 * counted from 1 January 1970. An instant is a `Date`.
 */

const DAY_MS = 86_400_000;

export const dayNumberOf = (key: string): number => Date.parse(key) / DAY_MS;
export const dayKeyOf = (day: number): string => new Date(day * DAY_MS).toISOString().slice(0, 10);

/** The number of the day on which an instant falls. */
export function dayNumberIn(instant: Date, zone: string): number {
  return Math.floor((instant.getTime() + fromDate(instant, zone).offset) / DAY_MS);
}

export const dayKeyIn = (instant: Date, zone: string): string => dayKeyOf(dayNumberIn(instant, zone));

/** Midnight, or the moment to which the clock jumps on a day that has none. */
export const startOfDayIn = (day: CalendarDate, zone: string): Date => day.toDate(zone);

/** Whether an instant is what a date picker stores for a day without a time. */
export function isDayAlone(instant: Date, zone: string): boolean {
  const start = startOfDayIn(parseDate(dayKeyIn(instant, zone)), zone);
  return start.getTime() === instant.getTime();
}

/** How many days the second key lies after the first. */
export const dayShiftOf = (fromKey: string, toKey: string): number =>
  dayNumberOf(toKey) - dayNumberOf(fromKey);

/** Both days and all between them, whichever comes first. */
export function dayKeysBetween(anchorKey: string, focusKey: string): string[] {
  const [first, last] = anchorKey <= focusKey ? [anchorKey, focusKey] : [focusKey, anchorKey];
  return Array.from({ length: dayShiftOf(first, last) + 1 }, (_, index) =>
    dayKeyOf(dayNumberOf(first) + index),
  );
}

/**
 * The same time of day, some days later. A day without a time stays one, also where the clock skips midnight: its
 * first moment reads 01:00 there, and would otherwise take that hour along.
 */
export function addDaysIn(instant: Date, days: number, zone: string): Date {
  if (days === 0) return instant;
  if (isDayAlone(instant, zone)) {
    return startOfDayIn(parseDate(dayKeyOf(dayNumberIn(instant, zone) + days)), zone);
  }
  return toCalendarDateTime(fromDate(instant, zone)).add({ days }).toDate(zone);
}
