import { CalendarDate, isSameDay } from '@internationalized/date';
import type { PickedDate } from './datetime-field';
import {
  cycled,
  OPEN_TYPING,
  type Segments,
  type SegmentTyping,
  type TypedNumber,
  type TypedSegments,
} from './segment-typing';

export type DateSegmentPart = 'year' | 'month' | 'day';
export type DateSegments = Segments<DateSegmentPart>;

export const DATE_SEGMENT_PARTS: readonly DateSegmentPart[] = ['year', 'month', 'day'];
export const DATE_SEGMENT_PLACEHOLDERS = { year: '年', month: '月', day: '日' };
export const EMPTY_SEGMENTS: DateSegments = { year: null, month: null, day: null };

const MAX_YEAR = 9999;

export function segmentsOf(date: PickedDate | null): DateSegments {
  return date ? { year: date.year, month: date.month, day: date.day } : EMPTY_SEGMENTS;
}

/** The date, once all three parts are typed. A day after the end of the month becomes the last day of the month. */
export function dateOf({ year, month, day }: DateSegments): CalendarDate | null {
  return year === null || month === null || day === null ? null : new CalendarDate(year, month, day);
}

export function sameDay(a: PickedDate | null, b: PickedDate | null): boolean {
  return a && b ? isSameDay(a, b) : a === b;
}

export function segmentText(part: DateSegmentPart, segments: DateSegments): string {
  return segments[part]?.toString() ?? DATE_SEGMENT_PLACEHOLDERS[part];
}

/** The range of a part for screen readers. */
export function segmentRange(part: DateSegmentPart, segments: DateSegments, placeholder: PickedDate) {
  const month = segments.month ?? placeholder.month;
  const max = { year: MAX_YEAR, month: 12, day: daysOfMonth(segments.year ?? placeholder.year, month) };
  return { min: 1, max: max[part] };
}

/** The number of days that can be typed: those of the typed month and year, as far as they are known. */
export function daysInSegmentMonth({ year, month }: DateSegments, placeholder: PickedDate): number {
  return month === null ? 31 : daysOfMonth(year ?? placeholder.year, month);
}

export function typeDigit(
  part: DateSegmentPart,
  digit: number,
  segments: DateSegments,
  typing: SegmentTyping,
  placeholder: PickedDate,
): TypedSegments<DateSegmentPart> {
  const max = part === 'month' ? 12 : daysInSegmentMonth(segments, placeholder);
  const { value, ...rest } =
    part === 'year'
      ? typeYear(digit, segments.year, typing)
      : typeDayOrMonth(max, digit, segments[part], typing);
  return { segments: { ...segments, [part]: value }, ...rest };
}

export function typeYear(digit: number, previous: number | null, typing: SegmentTyping): TypedNumber {
  const joined = (typing.replacesValue ? 0 : (previous ?? 0)) * 10 + digit;
  const value = joined > MAX_YEAR ? digit : joined;
  return { value: Math.max(1, value), typing: OPEN_TYPING, moveToNext: value > 999 };
}

/**
 * Completes a year that was typed with fewer than four digits. Two digits mean this century or the last: 26, 85. A
 * number from 100 to 199 is a year of Taiwan's calendar: 115 is 2026, as in an import.
 */
export function wholeYear(typed: number): number {
  if (typed >= 100 && typed < 200) return typed + 1911;
  if (typed < 10 || typed > 99) return typed;
  return typed + (typed < 70 ? 2000 : 1900);
}

/**
 * Whether an incomplete year may be all that the person wants to type. True for 27 and 116, but not for 2 or 202, which
 * may become 2027.
 */
export const isYearMeant = (typed: number): boolean => typed >= 10 && (typed < 200 || typed > 999);

/** Whether a digit is missing in the year, although the person has left it: 3, or 202 in place of 2026. */
export const isYearCutShort = (typed: number): boolean => typed < 10 || (typed >= 200 && typed < 210);

/** The focus moves to the next part as soon as no further digit is possible. */
export function typeDayOrMonth(
  max: number,
  digit: number,
  previous: number | null,
  typing: SegmentTyping,
): TypedNumber {
  const before = typing.replacesValue ? null : previous;
  const isSecondToZero = !typing.replacesValue && typing.lastKeyZero;
  const joined = (before ?? 0) * 10 + digit;
  if (before !== null && joined <= max) return { value: joined, typing: OPEN_TYPING, moveToNext: true };
  if (digit === 0) return { value: null, typing: { ...OPEN_TYPING, lastKeyZero: true }, moveToNext: false };
  const moveToNext = before !== null || isSecondToZero || digit > Math.floor(max / 10);
  return { value: digit, typing: OPEN_TYPING, moveToNext };
}

/**
 * Changes a part by one. After the end of its range it continues at the other end. An empty part starts from the
 * placeholder's value.
 */
export function stepSegment(
  part: DateSegmentPart,
  direction: -1 | 1,
  segments: DateSegments,
  placeholder: PickedDate,
): DateSegments {
  const number = segments[part];
  if (number === null) return { ...segments, [part]: placeholder[part] };
  const max = { year: MAX_YEAR, month: 12, day: daysInSegmentMonth(segments, placeholder) }[part];
  return { ...segments, [part]: cycled(number, direction, 1, max) };
}

function daysOfMonth(year: number, month: number): number {
  const first = new CalendarDate(year, month, 1);
  return first.calendar.getDaysInMonth(first);
}
