/*
 * Checks how the date picker turns a stored value into a draft, and a draft back into a value to
 * store. The helpers build drafts and instants from short texts, so that a row reads like the
 * field itself. Between these two ends, the tests cover putting a range in order, filling in and
 * limiting its times, and merging a change from elsewhere. They share only constants and helpers
 * without state, so their order does not matter.
 */
import { CalendarDate, CalendarDateTime, Time } from '@internationalized/date';
import { expect, test } from 'vitest';
import type { DatetimeFieldValue } from './datetime-field';
import {
  closedValueOf,
  datetimeDraftOf,
  draftTexts,
  EMPTY_DRAFT,
  draftAfterOutsideChange,
  clampedToWindow,
  parseClock,
  rangeInOrder,
  sameDayDraft,
  withDaysInOrder,
  withStartTime,
  type PickerDraft,
} from './datetime-picker-draft';
import { committedValue, NO_WINDOW, readEnd, readStart } from './datetime-picker-value';

/** Reads a draft in July 2026 from a text such as "10 09:30 ~ 12". */
function draftOf(text: string): PickerDraft {
  // A text without "~" has one side, so `end` is undefined here and becomes null below. An empty
  // side, as in "~ 12", gives a null moment.
  const [start, end] = text.split('~').map((side) => {
    const [day, clock] = side.trim().split(' ');
    const time = parseClock(clock);
    return {
      time,
      moment: day ? new CalendarDateTime(2026, 7, Number(day), time?.hour, time?.minute) : null,
    };
  });
  return {
    start: start?.moment ?? null,
    end: end?.moment ?? null,
    startTime: start?.time ?? null,
    endTime: end?.time ?? null,
  };
}

/**
 * A text without an offset is read as local time, and toISOString writes it in UTC. The day is not
 * padded, so it needs two digits.
 */
const stored = (day: number, clock = '00:00') => new Date(`2026-07-${day}T${clock}`).toISOString();
const storedRange = (start: string, end: string | null) => ({ start, end });

test('a stored value is converted to a draft, and a day without a time shows none', () => {
  const texts = (value: DatetimeFieldValue, isRange: boolean, showsTime = true) =>
    Object.values(draftTexts(datetimeDraftOf(value, isRange, showsTime), isRange, showsTime));
  expect(texts(stored(24, '14:05'), false)).toEqual(['2026-07-24 14:05', '']);
  expect(texts(stored(24, '14:05'), false, false)).toEqual(['2026-07-24', '']);
  expect(texts(stored(24), false)).toEqual(['2026-07-24', '']);
  expect(texts(storedRange(stored(10), stored(12, '18:00')), true)).toEqual([
    '2026-07-10',
    '2026-07-12 18:00',
  ]);
  // The stored value is from before the field was switched between a single date and a range.
  expect([readStart(stored(24), true), readEnd(stored(24), true)]).toEqual([null, null]);
  // textOf drops a range object, so a single field does not take over its start.
  expect(readStart(storedRange(stored(10), null), false)).toBeNull();
});

// Undefined means that there is nothing to store, and null that the field is cleared. Whole
// moments change places here: "12 18:00 ~ 10" ends on the 12th at 18:00, while withDaysInOrder
// keeps a time on its side.
test.each<[string, DatetimeFieldValue, DatetimeFieldValue | undefined]>([
  ['10 ~ 12', storedRange(stored(10), stored(12)), undefined],
  ['12 ~ 10', storedRange(stored(12), stored(10)), undefined],
  ['', null, undefined],
  ['', '讀不懂的', undefined],
  ['', storedRange(stored(10), null), null],
  ['~ 12', storedRange(stored(10), stored(12)), null],
  ['10 ~', null, storedRange(stored(10), null)],
  ['12 18:00 ~ 10', null, storedRange(stored(10), stored(12, '18:00'))],
  ['10 14:00 ~ 10', null, storedRange(stored(10, '14:00'), stored(10, '14:00'))],
])('the range "%s" is only stored if it was changed, and in order', (text, before, after) => {
  expect(closedValueOf(draftOf(text), before, true)).toEqual(after);
});

test('a single value is stored as an instant', () => {
  expect(committedValue(draftOf('10'), stored(10), false)).toBeUndefined();
  expect(committedValue(draftOf('10 09:30'), stored(10), false)).toBe(stored(10, '09:30'));
  expect(committedValue(EMPTY_DRAFT, stored(10), false)).toBeNull();
});

test('when the days of a range change places, the times stay on their sides', () => {
  expect(withDaysInOrder(draftOf('10 09:00 ~ 3 18:00'))).toEqual(draftOf('3 09:00 ~ 10 18:00'));
  expect(withDaysInOrder(draftOf('~ 15'))).toEqual(draftOf('15'));
  const sameDay = draftOf('10 18:00 ~ 10 09:00');
  // Equal days are not sorted by their times, and the same object comes back. It takes
  // rangeInOrder to put 09:00 before 18:00.
  expect(withDaysInOrder(sameDay)).toBe(sameDay);
  expect(rangeInOrder(sameDay)).toEqual(draftOf('10 09:00 ~ 10 18:00'));
});

test('in a range within one day, a side without a time gets the earliest or latest allowed one', () => {
  const window = { min: new Time(9), max: new Time(17) };
  const day = new CalendarDate(2026, 7, 10);
  const none = { start: null, end: null };
  expect(sameDayDraft(day, none, window)).toEqual(draftOf('10 09:00 ~ 10 17:00'));
  // Without a minimum the start falls back to the maximum, so both sides get 17:00.
  expect(sameDayDraft(day, none, { min: null, max: window.max })).toEqual(draftOf('10 17:00 ~ 10 17:00'));
  expect(sameDayDraft(day, none, NO_WINDOW)).toEqual(draftOf('10 ~ 10'));
  // Without a day the typed 10:00 is kept, and the end is not filled from the window.
  expect(sameDayDraft(null, { start: new Time(10), end: null }, window)).toEqual({
    ...EMPTY_DRAFT,
    startTime: new Time(10),
  });
  const typed = draftOf('10 08:00 ~ 10 20:00');
  expect(clampedToWindow(typed, EMPTY_DRAFT, window)).toEqual(draftOf('10 09:00 ~ 10 17:00'));
  // The 20:00 is already in the second draft, so it stays although it is after 17:00. The 08:00
  // differs from the 07:00 there, so it is raised to 09:00.
  expect(clampedToWindow(typed, draftOf('9 07:00 ~ 9 20:00'), window)).toEqual(
    draftOf('10 09:00 ~ 10 20:00'),
  );
  // Removing the time gives midnight, not the earliest allowed 09:00.
  expect(withStartTime(draftOf('10 08:00'), null, window)).toEqual(draftOf('10'));
});

test('a change from elsewhere replaces only the side that it changed', () => {
  const before = draftOf('10 ~ 12');
  const draft = draftOf('11 ~ 12');
  expect(draftAfterOutsideChange(draft, before, draftOf('10 ~ 12'), true)).toBe(draft);
  expect(draftAfterOutsideChange(draft, before, draftOf('10 ~ 14 08:00'), true)).toEqual(
    draftOf('11 ~ 14 08:00'),
  );
});

test('a time limit is read from a text', () => {
  // Seconds may be present, but a lone hour and 24:00 are refused.
  expect(['09:30', '09:30:00', '24:00', '9', '', null].map((text) => parseClock(text)?.toString())).toEqual([
    '09:30:00',
    '09:30:00',
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});
