import {
  Time,
  toCalendarDate,
  toCalendarDateTime,
  type CalendarDate,
  type CalendarDateTime,
} from '@internationalized/date';
import {
  formatFieldDatetime,
  parseFieldDatetime,
  type DatetimeFieldValue,
  type DatetimeRange,
  type PickedDate,
  type PickedTime,
} from './datetime-field';

export interface TimeWindow {
  min: PickedTime | null;
  max: PickedTime | null;
}

export const NO_WINDOW: TimeWindow = { min: null, max: null };

/** The times that were typed for the two sides of a range. */
export interface SideTimes {
  start: PickedTime | null;
  end: PickedTime | null;
}

export function readStart(
  value: DatetimeFieldValue,
  isRange: boolean,
  zone?: string,
): CalendarDateTime | null {
  return parseFieldDatetime(isRange ? rangeOf(value)?.start : textOf(value), zone);
}

export function readEnd(value: DatetimeFieldValue, isRange: boolean, zone?: string): CalendarDateTime | null {
  return isRange ? parseFieldDatetime(rangeOf(value)?.end, zone) : null;
}

// If the mode of a field was changed, it may still have a value of the old mode.
const rangeOf = (value: DatetimeFieldValue) => (typeof value === 'string' ? null : value);
const textOf = (value: DatetimeFieldValue) => (typeof value === 'string' ? value : null);

export function dayOf(value: PickedDate): CalendarDate;
export function dayOf(value: PickedDate | null): CalendarDate | null;
export function dayOf(value: PickedDate | null): CalendarDate | null {
  return value && toCalendarDate(value);
}

/** Whether both are stored as the same instant, like a day without a time and its midnight. */
export function sameDateTime(a: PickedDate | null, b: PickedDate | null, zone?: string): boolean {
  return formatFieldDatetime(a, zone) === formatFieldDatetime(b, zone);
}

/** Null for midnight, because a day without a time is stored as its start and shows no time. */
export function timeOf(value: PickedDate | null): PickedTime | null {
  return value && 'hour' in value && (value.hour || value.minute) ? new Time(value.hour, value.minute) : null;
}

/** One side of the closed field, such as "2026-07-24 14:05". */
export function segmentText(
  value: PickedDate | null,
  time: PickedTime | null,
  showTime: boolean,
  separator = '-',
): string {
  if (!value) return '';
  const date = [value.year, twoDigits(value.month), twoDigits(value.day)].join(separator);
  return showTime && time && 'hour' in value
    ? `${date} ${twoDigits(value.hour)}:${twoDigits(value.minute)}`
    : date;
}

const twoDigits = (number: number) => String(number).padStart(2, '0');

interface Moments {
  start: PickedDate | null;
  end: PickedDate | null;
}

/** The value to store for a draft. Undefined if nothing was changed, and null if the field was cleared. */
export function committedValue(
  draft: Moments,
  stored: DatetimeFieldValue,
  isRange: true,
  zone?: string,
): DatetimeRange | null | undefined;
export function committedValue(
  draft: Moments,
  stored: DatetimeFieldValue,
  isRange: boolean,
  zone?: string,
): DatetimeFieldValue | undefined;
export function committedValue(
  draft: Moments,
  stored: DatetimeFieldValue,
  isRange: boolean,
  zone?: string,
): DatetimeFieldValue | undefined {
  const { start, end } = draft;
  const hasMoved =
    !sameDateTime(start, readStart(stored, isRange, zone), zone) ||
    (isRange && !sameDateTime(end, readEnd(stored, isRange, zone), zone));
  if (!hasMoved) return undefined;
  // A range without a start cannot be stored.
  if (!start) return null;
  const moment = formatFieldDatetime(start, zone);
  return isRange ? { start: moment, end: formatFieldDatetime(end, zone) } : moment;
}

/** Both ends of a range within one day. A side without a typed time gets the earliest or latest allowed time. */
export function sameDayPick(date: CalendarDate, times: SideTimes, window: TimeWindow, fallback: PickedTime) {
  const start = times.start ?? window.min ?? window.max ?? fallback;
  const end = times.end ?? window.max ?? window.min ?? fallback;
  return {
    draft: { start: toCalendarDateTime(date, start), end: toCalendarDateTime(date, end) },
    times: { start, end },
  };
}
