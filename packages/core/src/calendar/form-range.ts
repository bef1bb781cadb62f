import { fromDate, toCalendarDateTime, type ZonedDateTime } from '@internationalized/date';
import { dayKeyIn, hourLaterIn } from './zone-days';

/** A start and an end such as "2026-10-08T14:00", in the time zone of the calendar. */
export interface FormRange {
  start: string;
  end: string;
  zone: string;
}

/** The time of a new event: the next full hour. */
export function nextHourRange(now: Date, zone: string): FormRange {
  const start = fromDate(now, zone).set({ minute: 0, second: 0, millisecond: 0 }).add({ hours: 1 });
  const end = fromDate(hourLaterIn(start.toDate(), zone), zone);
  return { start: wallClockOf(start), end: wallClockOf(end), zone };
}

/** For whole days, `end` is any moment of the last day. */
export function selectionToFormRange(start: Date, end: Date, allDay: boolean, zone: string): FormRange {
  return allDay
    ? { start: `${dayKeyIn(start, zone)}T00:00`, end: `${dayKeyIn(end, zone)}T23:59`, zone }
    : { start: wallClockOf(fromDate(start, zone)), end: wallClockOf(fromDate(end, zone)), zone };
}

const wallClockOf = (moment: ZonedDateTime) => toCalendarDateTime(moment).toString().slice(0, 16);
