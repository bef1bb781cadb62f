/*
 * Replays key presses on single parts of a date or a time, and checks the resulting number and
 * whether the focus moves on. The two typing helpers hand the segments and the typing state from
 * one key to the next, because the functions under test take both as arguments and return new
 * ones. The last two tests cover the arrow keys and the conversion to a date.
 */
import { CalendarDate, Time } from '@internationalized/date';
import { expect, test } from 'vitest';
import {
  dateOf,
  segmentRange,
  segmentsOf,
  stepSegment,
  typeDigit,
  type DateSegmentPart,
  type DateSegments,
} from './date-segments';
import { eraseDigit, FRESH_TYPING } from './segment-typing';
import { stepTimeSegment, typeTimeDigit, type TimeSegmentPart } from './time-segments';

/**
 * 2026 is not a leap year, and the February rows without a typed year rely on that.
 */
const placeholder = new CalendarDate(2026, 7, 25);

/** Types keys into a part that has just got the focus. "<" deletes a digit, and "^" is the up arrow. */
function typeDate(part: DateSegmentPart, keys: string, start: Partial<DateSegments> = {}) {
  let segments: DateSegments = { year: null, month: null, day: null, ...start };
  let typing = FRESH_TYPING;
  let moves = false;
  for (const key of keys) {
    // A further key would belong to the next part, so a row in which the focus moves too early
    // fails here.
    if (moves) throw new Error(`The focus has moved on before ${key}`);
    // The typing state stays as it was, so in "1^0" the 0 comes as a second digit after the 2.
    // There is no month 20, so the 0 counts as a first digit again.
    if (key === '^') segments = stepSegment(part, 1, segments, placeholder);
    else if (key === '<') ({ segments, typing } = eraseDigit(part, segments));
    else {
      const typed = typeDigit(part, Number(key), segments, typing, placeholder);
      ({ segments, typing, moveToNext: moves } = typed);
    }
  }
  return [segments[part], moves];
}

function typeTime(part: TimeSegmentPart, keys: string, start: number | null = null) {
  let segments = { hour: null, minute: null, [part]: start } as Record<TimeSegmentPart, number | null>;
  let typing = FRESH_TYPING;
  let moves = false;
  // Unlike in typeDate, keys may follow after a move. The minute row "60" needs this: the 6
  // already moves on, then 60 is above 59, so the 0 starts over and waits.
  for (const key of keys) {
    if (key === '<') ({ segments, typing } = eraseDigit(part, segments));
    else ({ segments, typing, moveToNext: moves } = typeTimeDigit(part, Number(key), segments, typing));
  }
  return [segments[part], moves];
}

const MOVES = true;
const WAITS = false;

// A second digit that makes the number too large stands alone, so "13" gives month 3. A first
// digit waits while another one could follow: day 3 waits if the month is empty, but moves on in
// February.
test.each<[DateSegmentPart, string, Partial<DateSegments>, number | null, boolean]>([
  ['year', '202', {}, 202, WAITS],
  ['year', '2026', {}, 2026, MOVES],
  // The smallest year is 1, so the 0 becomes a 1.
  ['year', '02', { year: 2026 }, 12, WAITS],
  ['month', '1', {}, 1, WAITS],
  ['month', '12', {}, 12, MOVES],
  ['month', '13', {}, 3, MOVES],
  ['month', '4', {}, 4, MOVES],
  ['month', '0', {}, null, WAITS],
  ['month', '07', {}, 7, MOVES],
  ['month', '0<12', {}, 12, MOVES],
  ['month', '5', { month: 12 }, 5, MOVES],
  ['month', '<0', { month: 12 }, 10, MOVES],
  ['month', '1^0', {}, null, WAITS],
  ['day', '3', {}, 3, WAITS],
  ['day', '31', {}, 31, MOVES],
  ['day', '32', { month: 7 }, 2, MOVES],
  ['day', '3', { month: 2 }, 3, MOVES],
  ['day', '29', { month: 2 }, 9, MOVES],
  // The typed year is a leap year, but that of the placeholder is not.
  ['day', '29', { year: 2028, month: 2 }, 29, MOVES],
])('typing into the %s: %s with %o gives %s', (part, keys, start, value, moves) => {
  expect(typeDate(part, keys, start)).toEqual([value, moves]);
});

// 24 may be typed and becomes 23, but 25 is above TYPED_MAX, so its 5 stands alone. With "<8", 12
// is cut to 1 and then becomes 18.
test.each<[TimeSegmentPart, string, number | null, number | null, boolean]>([
  ['hour', '0', null, 0, WAITS],
  ['hour', '09', null, 9, MOVES],
  ['hour', '14', 9, 14, MOVES],
  ['hour', '24', null, 23, MOVES],
  ['hour', '25', null, 5, MOVES],
  ['hour', '3', null, 3, MOVES],
  ['hour', '<8', 12, 18, MOVES],
  ['minute', '5', null, 5, WAITS],
  ['minute', '6', null, 6, MOVES],
  ['minute', '60', null, 0, WAITS],
  ['minute', '<', 7, null, WAITS],
])('typing into the %s: %s with %s gives %s', (part, keys, start, value, moves) => {
  expect(typeTime(part, keys, start)).toEqual([value, moves]);
});

test('arrow keys start from the placeholder and continue at the other end of the range', () => {
  const steps = (part: DateSegmentPart, start: Partial<DateSegments>) =>
    ([1, -1] as const).map(
      (direction) =>
        stepSegment(part, direction, { year: null, month: null, day: null, ...start }, placeholder)[part],
    );
  // An empty month takes the 7 of the placeholder in both directions, without a step.
  expect(steps('month', {})).toEqual([7, 7]);
  expect(steps('month', { month: 12 })).toEqual([1, 11]);
  expect(steps('year', { year: 1 })).toEqual([2, 9999]);
  // The 31 is first limited to 28, the end of February 2026. One up then continues at 1, and one
  // down gives 27.
  expect(steps('day', { month: 2, day: 31 })).toEqual([1, 27]);
  const minute = (number: number | null, direction: 1 | -1) =>
    stepTimeSegment('minute', direction, { hour: 8, minute: number }, new Time(9, 30));
  expect(minute(null, 1)).toEqual({ hour: 8, minute: 0 });
  expect(minute(null, -1)).toEqual({ hour: 8, minute: 59 });
  // The hour stays 8, because going past the end of the minutes does not carry over.
  expect(minute(59, 1)).toEqual({ hour: 8, minute: 0 });
  expect(stepTimeSegment('hour', -1, { hour: null, minute: 5 }, new Time(9, 30))).toEqual({
    hour: 9,
    minute: 5,
  });
});

test('a day after the end of its month becomes the last day of the month', () => {
  expect(dateOf({ year: 2028, month: 2, day: 31 })).toEqual(new CalendarDate(2028, 2, 29));
  expect(dateOf({ year: 2026, month: null, day: 31 })).toBeNull();
  // The leap year of the segments decides here, not the year of the placeholder.
  expect(segmentRange('day', segmentsOf(new CalendarDate(2028, 2, 1)), placeholder)).toEqual({
    min: 1,
    max: 29,
  });
});
