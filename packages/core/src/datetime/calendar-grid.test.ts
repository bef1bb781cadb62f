/*
 * Checks the date calculations behind a calendar: the grid of weeks, picking and previewing a
 * range, moving with the keyboard, and the Chinese labels. Most cases lie in July 2026 and are
 * written as day numbers, which the two helpers turn into dates and ranges.
 */
import { CalendarDate } from '@internationalized/date';
import { expect, test } from 'vitest';
import {
  calendarHeading,
  dayLabel,
  focusableDay,
  isPreviewed,
  isSelected,
  monthWeeks,
  moveFocus,
  pickDay,
  stepMonth,
  weekdayLabelsFrom,
} from './calendar-grid';

const july = (day: number) => new CalendarDate(2026, 7, day);
const range = (start: number | null, end: number | null = null) => ({
  start: start === null ? null : july(start),
  end: end === null ? null : july(end),
});

// February 2026 starts on a Sunday and has 28 days, so it fills exactly four weeks. August starts
// on a Saturday and needs six.
test.each([
  ['2026-02', 'sunday', 4, '2026-02-01', '2026-02-28'],
  ['2026-08', 'sunday', 6, '2026-07-26', '2026-09-05'],
  ['2026-08', 'monday', 6, '2026-07-27', '2026-09-06'],
] as const)('%s in weeks from %s', (month, weekStart, count, first, last) => {
  const [year, number] = month.split('-').map(Number) as [number, number];
  // The 15th shows that any day can stand for its month.
  const weeks = monthWeeks(new CalendarDate(year, number, 15), weekStart);
  expect(weeks).toHaveLength(count);
  expect(weeks.every((week) => week.length === 7)).toBe(true);
  expect([weeks[0]![0], weeks.at(-1)![6]].map(String)).toEqual([first, last]);
  expect(weekdayLabelsFrom(weekStart)[0]).toBe(weekStart === 'monday' ? '一' : '日');
});

// A second click completes the range in either direction. Clicking the only picked day again
// clears it, and after a complete range a click starts a new one.
test.each([
  ['nothing', range(null), 5, range(5)],
  ['an end alone', range(null, 9), 5, range(5)],
  ['a start', range(5), 2, range(2, 5)],
  ['a start', range(5), 5, range(null)],
  ['one day', range(5, 5), 5, range(null)],
  ['one day', range(5, 5), 9, range(9)],
  ['several days', range(3, 10), 5, range(5)],
])('with %s picked, clicking on a day gives the next range', (_, before, day, after) => {
  expect(pickDay(before, july(day))).toEqual(after);
});

test('a complete range marks its days, and an incomplete one previews the days up to the pointer', () => {
  const days = Array.from({ length: 8 }, (_, index) => index + 1);
  const selected = (marked: ReturnType<typeof range>) => days.filter((day) => isSelected(july(day), marked));
  expect(selected(range(3, 5))).toEqual([3, 4, 5]);
  expect(selected(range(null, 5))).toEqual([5]);
  // A reversed range marks nothing, because isSelected does not reorder its ends. The preview
  // below does, so the pointer may be before the start.
  expect(selected(range(5, 3))).toEqual([]);
  const previewed = (marked: ReturnType<typeof range>) =>
    days.filter((day) => isPreviewed(july(day), marked, july(2)));
  expect(previewed(range(4))).toEqual([2, 3, 4]);
  expect(previewed(range(4, 6))).toEqual([]);
});

test('arrow keys can change the month, and Tab reaches one day in each month', () => {
  // July 28 plus seven days is August 4, so the shown month changes to August 1. Within July, the
  // given month is returned unchanged.
  expect(moveFocus(july(28), 'ArrowDown', july(1))).toEqual({
    focused: new CalendarDate(2026, 8, 4),
    month: new CalendarDate(2026, 8, 1),
  });
  expect(moveFocus(july(28), 'ArrowLeft', july(9)).month).toEqual(july(9));
  // The focused day is in August and is passed over, and the start of the range comes before
  // today.
  expect(focusableDay(july(9), range(3), new CalendarDate(2026, 8, 1), july(25))).toEqual(july(3));
  expect(focusableDay(new CalendarDate(2026, 9, 9), range(3), null, july(25)).toString()).toBe('2026-09-01');
});

test('months and days are named in Chinese', () => {
  expect([calendarHeading(july(1), false), calendarHeading(july(1), true)]).toEqual(['2026年7月', '2026年']);
  expect(stepMonth(july(31), false, -1).toString()).toBe('2026-06-30');
  expect(stepMonth(july(31), true, 1).toString()).toBe('2027-07-31');
  // The space before the weekday is optional, because it depends on the locale data of the
  // runtime.
  expect(dayLabel(july(25))).toMatch(/^2026年7月25日 ?星期六$/);
});
