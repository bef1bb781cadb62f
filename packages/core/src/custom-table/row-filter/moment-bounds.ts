import { formatFieldDatetime, parseFieldDatetime } from '../../datetime/datetime-field';
import { dayOf } from '../../datetime/datetime-picker-value';

/**
 * The end of a range for a request. A day without a time is stored as its first moment, but includes the whole day. It is a
 * day in the device's time zone, or in `zone`.
 */
export const closingMoment = (to: string, zone?: string): string =>
  Date.parse(to) === startOfDay(to, 0, zone) ? new Date(startOfDay(to, 1, zone) - 1).toISOString() : to;

/** Reverses `closingMoment`, so that the picker shows the day again. */
export const openingMoment = (to: string, zone?: string): string =>
  Date.parse(to) === startOfDay(to, 1, zone) - 1 ? new Date(startOfDay(to, 0, zone)).toISOString() : to;

/** Not a number if the text is no time. */
function startOfDay(text: string, daysLater: number, zone?: string): number {
  const day = dayOf(parseFieldDatetime(text, zone));
  return Date.parse(formatFieldDatetime(day?.add({ days: daysLater }) ?? null, zone) ?? '');
}
