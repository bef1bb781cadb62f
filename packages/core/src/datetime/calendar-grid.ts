/*
 * Calculates what a calendar shows and how it reacts, without keeping any state: the caller passes
 * in the month, range and focused day and stores what comes back. Clicks go through pickDay and
 * arrow keys through moveFocus, while the marking of days is derived from the same range. Picked
 * and previewed ranges are put in order when they are made, and isSelected relies on that order.
 */
import { atFirstUse } from '../value/at-first-use';
import {
  endOfMonth,
  endOfWeek,
  isSameDay,
  isSameMonth,
  startOfMonth,
  startOfWeek,
  type CalendarDate,
} from '@internationalized/date';

export type WeekStart = 'monday' | 'sunday';

/** A range of days that can be incomplete. */
export interface DayRange {
  start: CalendarDate | null;
  end: CalendarDate | null;
}

export const CALENDAR_LOCALE = 'zh-TW';
export const WEEKDAY_LABELS: readonly string[] = ['日', '一', '二', '三', '四', '五', '六'];
export const MONTH_NUMBERS: readonly number[] = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
/**
 * In days. Up and down move by one row of the grid, which is a week.
 */
export const ARROW_DAYS = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

export type CalendarArrowKey = keyof typeof ARROW_DAYS;

/**
 * The weeks of a month, from four to six. The first and last one are completed with days of the neighbouring months.
 */
export function monthWeeks(month: CalendarDate, weekStart: WeekStart = 'sunday'): CalendarDate[][] {
  const firstWeekday = weekStart === 'monday' ? 'mon' : 'sun';
  const first = startOfWeek(startOfMonth(month), CALENDAR_LOCALE, firstWeekday);
  const last = endOfWeek(endOfMonth(month), CALENDAR_LOCALE, firstWeekday);
  // Both ends count, hence the + 1: July 26 to September 5 is 41 days apart, which makes 42 days
  // or 6 weeks.
  return Array.from({ length: Math.ceil((last.compare(first) + 1) / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_day, day) => first.add({ days: week * 7 + day })),
  );
}

/**
 * Must be given the same week start as monthWeeks, or the labels stand above the wrong columns.
 */
export function weekdayLabelsFrom(weekStart: WeekStart): readonly string[] {
  return weekStart === 'monday'
    ? [...WEEKDAY_LABELS.slice(1), ...WEEKDAY_LABELS.slice(0, 1)]
    : WEEKDAY_LABELS;
}

export function isInMonth(date: CalendarDate, month: CalendarDate): boolean {
  return isSameMonth(date, month);
}

export function isTodayIn(date: CalendarDate, today: CalendarDate): boolean {
  return isSameDay(date, today);
}

export function isSelected(date: CalendarDate, { start, end }: DayRange): boolean {
  // A missing side is replaced by the other one, so a single picked day is marked. In an empty
  // range both stay null.
  const [first, last] = [start ?? end, end ?? start];
  return first !== null && last !== null && isBetween(date, first, last);
}

/** The range that would result from clicking `focused`, if only the start is picked so far. */
export function previewRange({ start, end }: DayRange, focused: CalendarDate | null): DayRange | null {
  return start && !end && focused ? inOrder(start, focused) : null;
}

export function isPreviewed(date: CalendarDate, range: DayRange, focused: CalendarDate | null): boolean {
  const preview = previewRange(range, focused);
  return preview !== null && isSelected(date, preview);
}

export function pickDay({ start, end }: DayRange, date: CalendarDate): DayRange {
  // True for a start alone as well as for a start and end on the same day, so that a second click
  // clears both.
  const isOneDay = start !== null && isSameDay(end ?? start, start);
  if (isOneDay && isSameDay(start, date)) return { start: null, end: null };
  // Only a start without an end is completed: with the 5th picked, the 2nd gives 2 to 5. In other
  // cases, including an end alone, the clicked day becomes a new start.
  return start && !end ? inOrder(start, date) : { start: date, end: null };
}

export function pickOneDay(picked: CalendarDate | null, date: CalendarDate): CalendarDate | null {
  return picked && isSameDay(picked, date) ? null : date;
}

export function isCalendarArrowKey(key: string): key is CalendarArrowKey {
  // Unlike the `in` operator, this rejects inherited names such as "toString".
  return Object.hasOwn(ARROW_DAYS, key);
}

export function moveFocus(focused: CalendarDate, key: CalendarArrowKey, month: CalendarDate) {
  const next = focused.add({ days: ARROW_DAYS[key] });
  return { focused: next, month: isInMonth(next, month) ? month : startOfMonth(next) };
}

/** The only day of the month that can be reached with the Tab key. The others are reached with the arrow keys. */
export function focusableDay(
  month: CalendarDate,
  range: DayRange,
  focused: CalendarDate | null,
  today: CalendarDate,
): CalendarDate {
  const days = [focused, range.start, today];
  return days.find((day) => day && isInMonth(day, month)) ?? startOfMonth(month);
}

export function calendarHeading({ year, month }: CalendarDate, monthView: boolean): string {
  return monthView ? `${year}年` : `${year}年${month}月`;
}

export function stepMonth(month: CalendarDate, monthView: boolean, direction: -1 | 1): CalendarDate {
  // The day is limited to the length of the new month: one month before July 31 is June 30.
  return month.add(monthView ? { years: direction } : { months: direction });
}

const dayWords = atFirstUse(
  () =>
    new Intl.DateTimeFormat(CALENDAR_LOCALE, {
      timeZone: 'UTC',
      weekday: 'long',
      year: 'numeric',
      month: 'long',
      day: 'numeric',
    }),
);

export function dayLabel({ year, month, day }: CalendarDate): string {
  // The year is set on an existing date, because `Date.UTC` would read years below 100 as 19xx.
  // The setter returns a timestamp, which the formatter accepts.
  return dayWords().format(new Date(0).setUTCFullYear(year, month - 1, day));
}

function isBetween(date: CalendarDate, first: CalendarDate, last: CalendarDate): boolean {
  return date.compare(first) >= 0 && date.compare(last) <= 0;
}

function inOrder(a: CalendarDate, b: CalendarDate): DayRange {
  return a.compare(b) <= 0 ? { start: a, end: b } : { start: b, end: a };
}
