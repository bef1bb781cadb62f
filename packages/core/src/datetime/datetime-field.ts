import {
  CalendarDate,
  CalendarDateTime,
  fromDate,
  toCalendarDateTime,
  type Time,
} from '@internationalized/date';
import { isDayAlone } from '../calendar/zone-days';

/** What a date field stores: a time, a day, or a range of two times. */
export type DatetimeMode = 'datetime' | 'date' | 'range';

/** Instants in UTC. A day without a time is stored as the start of that day in the device's time zone. */
export interface DatetimeRange {
  start: string;
  /** Null while the range has no end. */
  end: string | null;
}

/**
 * The stored value of a date field. It always has a time zone, because the site would read a time without one in a zone
 * of its own.
 */
export type DatetimeFieldValue = string | DatetimeRange | null;

/** A day in the device's time zone, with or without a time. */
export type PickedDate = CalendarDate | CalendarDateTime;

export type PickedTime = Time;

/** The day of an instant in the device's time zone. */
export function localDayOf(moment: Date): CalendarDate {
  return new CalendarDate(moment.getFullYear(), moment.getMonth() + 1, moment.getDate());
}

/** Midnight, or the first moment of a day on which the clock skips midnight. */
export function startOfLocalDay(moment: Date, daysLater = 0): Date {
  return localMoment(moment.getFullYear(), moment.getMonth(), moment.getDate() + daysLater);
}

/** The day and time of a stored value in the device's time zone, or in `zone`. */
export function parseFieldDatetime(value: string | null | undefined, zone?: string): CalendarDateTime | null {
  const moment = value ? readInstant(value) : null;
  if (!moment) return null;
  if (zone) {
    const shown = toCalendarDateTime(fromDate(moment, zone)).set({ second: 0, millisecond: 0 });
    return isDayAlone(moment, zone) ? shown.set({ hour: 0, minute: 0 }) : shown;
  }
  const { year, month, day } = localDayOf(moment);
  const startsDay = moment.getTime() === startOfLocalDay(moment).getTime();
  const [hour, minute] = startsDay ? [0, 0] : [moment.getHours(), moment.getMinutes()];
  return new CalendarDateTime(year, month, day, hour, minute);
}

export function formatFieldDatetime(value: PickedDate, zone?: string): string;
export function formatFieldDatetime(value: PickedDate | null, zone?: string): string | null;
export function formatFieldDatetime(value: PickedDate | null, zone?: string): string | null {
  if (!value) return null;
  if (zone) return value.toDate(zone).toISOString();
  const [hour, minute] = 'hour' in value ? [value.hour, value.minute] : [0, 0];
  return localMoment(value.year, value.month - 1, value.day, hour, minute).toISOString();
}

export function clampTimeToWindow(
  time: PickedTime,
  min: PickedTime | null,
  max: PickedTime | null,
): PickedTime {
  if (min && time.compare(min) < 0) return min;
  return max && time.compare(max) > 0 ? max : time;
}

/**
 * Converts a time in the device's time zone to an instant. A time that the clock skips is moved forward, and of one
 * that occurs twice the first is used. The year is set separately, because the constructor of `Date` reads years below
 * 100 as 19xx.
 */
function localMoment(year: number, monthIndex: number, day: number, hour = 0, minute = 0): Date {
  const moment = new Date(2000, 0, 1, hour, minute);
  moment.setFullYear(year, monthIndex, day);
  return moment;
}

const ISO_FORM = /^(\d{4}|[+-]\d{6})(-\d{2}(-\d{2})?)?(T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:\d{2})?)?$/;

/** Reads only ISO formats, because `new Date` would read "item 3" as the first of March. */
export function readInstant(text: string): Date | null {
  if (!ISO_FORM.test(text)) return null;
  const moment = new Date(text);
  return Number.isNaN(moment.getTime()) ? null : moment;
}
