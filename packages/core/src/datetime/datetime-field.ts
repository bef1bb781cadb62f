import { CalendarDate, CalendarDateTime, type Time } from '@internationalized/date';

/** What a date field of a table holds: a moment, a day, or a range of two moments. */
export type DatetimeMode = 'datetime' | 'date' | 'range';

/** Instants in UTC; a day picked alone is the first moment of that day on the device's clock. */
export interface DatetimeRange {
  start: string;
  /** None while the range is open. */
  end: string | null;
}

/** The stored value of a date field. Never a wall clock: the site would read that in a zone of its own. */
export type DatetimeFieldValue = string | DatetimeRange | null;

/** A day of the device's calendar, alone or with an hour and a minute. */
export type PickedDate = CalendarDate | CalendarDateTime;

export type PickedTime = Time;

/** The day of the device's calendar on which a moment falls. */
export function localDayOf(moment: Date): CalendarDate {
  return new CalendarDate(moment.getFullYear(), moment.getMonth() + 1, moment.getDate());
}

/** Midnight, or the moment to which the clock jumps on a day that has none. */
export function startOfLocalDay(moment: Date, daysLater = 0): Date {
  return localMoment(moment.getFullYear(), moment.getMonth(), moment.getDate() + daysLater);
}

export function parseFieldDatetime(value: string | null | undefined): CalendarDateTime | null {
  const moment = value ? readInstant(value) : null;
  if (!moment) return null;
  const { year, month, day } = localDayOf(moment);
  const isDayAlone = moment.getTime() === startOfLocalDay(moment).getTime();
  const [hour, minute] = isDayAlone ? [0, 0] : [moment.getHours(), moment.getMinutes()];
  return new CalendarDateTime(year, month, day, hour, minute);
}

export function formatFieldDatetime(value: PickedDate): string;
export function formatFieldDatetime(value: PickedDate | null): string | null;
export function formatFieldDatetime(value: PickedDate | null): string | null {
  if (!value) return null;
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
 * A wall clock of the device as a moment, by the engine's own rules: one that the clock skips lies as far after
 * the jump, one that it shows twice is the first. The year is set by itself, since the constructor of `Date` takes
 * the years below 100 for those of the last century.
 */
function localMoment(year: number, monthIndex: number, day: number, hour = 0, minute = 0): Date {
  const moment = new Date(2000, 0, 1, hour, minute);
  moment.setFullYear(year, monthIndex, day);
  return moment;
}

const ISO_FORM = /^(\d{4}|[+-]\d{6})(-\d{2}(-\d{2})?)?(T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:\d{2})?)?$/;

/** Reads the ISO forms alone: the engine itself takes "item 3" for the first of March. */
export function readInstant(text: string): Date | null {
  if (!ISO_FORM.test(text)) return null;
  const moment = new Date(text);
  return Number.isNaN(moment.getTime()) ? null : moment;
}
