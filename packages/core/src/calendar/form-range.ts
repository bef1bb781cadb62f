import { fromDate, toCalendarDateTime, type ZonedDateTime } from '@internationalized/date';
import { dayKeyIn } from './zone-days';

/** Two wall clocks, such as "2026-10-08T14:00", of the zone in which the calendar works. */
export interface FormRange {
  start: string;
  end: string;
  zone: string;
}

/** What a new event opens with: the next full hour. */
export function nextHourRange(now: Date, zone: string): FormRange {
  const start = fromDate(now, zone).set({ minute: 0, second: 0, millisecond: 0 }).add({ hours: 1 });
  return { start: wallClockOf(start), end: wallClockOf(start.add({ hours: 1 })), zone };
}

/** Of whole days, `end` is any moment of the last one. */
export function selectionToFormRange(start: Date, end: Date, allDay: boolean, zone: string): FormRange {
  return allDay
    ? { start: `${dayKeyIn(start, zone)}T00:00`, end: `${dayKeyIn(end, zone)}T23:59`, zone }
    : { start: wallClockOf(fromDate(start, zone)), end: wallClockOf(fromDate(end, zone)), zone };
}

const wallClockOf = (moment: ZonedDateTime) => toCalendarDateTime(moment).toString().slice(0, 16);
