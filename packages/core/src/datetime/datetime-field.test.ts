/*
 * Checks that picked dates survive being stored as UTC instants and read back, and that day starts
 * and time limits hold in edge cases. The time zone of the device is simulated through the TZ
 * variable, which is restored after each test so that it does not affect the next one.
 */
import { CalendarDate, CalendarDateTime, Time } from '@internationalized/date';
import { afterEach, expect, test, vi } from 'vitest';
import {
  clampTimeToWindow,
  formatFieldDatetime,
  parseFieldDatetime,
  startOfLocalDay,
} from './datetime-field';

afterEach(() => vi.unstubAllEnvs());

// On March 8, New York skips from 02:00 to 03:00, so 02:30 becomes 03:30. On November 1 the first
// 01:30 is used, which is 05:30 in UTC. For the year 20, only the reading back is checked.
test.each([
  ['Asia/Taipei', '2026-07-25', '2026-07-24T16:00:00.000Z', '2026-07-25T00:00:00'],
  ['Asia/Taipei', '2026-07-24T14:30', '2026-07-24T06:30:00.000Z', '2026-07-24T14:30:00'],
  ['Asia/Taipei', '0020-03-01T08:05', undefined, '0020-03-01T08:05:00'],
  // A time that the clock skips, and one that occurs twice.
  ['America/New_York', '2026-03-08T02:30', '2026-03-08T07:30:00.000Z', '2026-03-08T03:30:00'],
  ['America/New_York', '2026-11-01T01:30', '2026-11-01T05:30:00.000Z', '2026-11-01T01:30:00'],
  // A day that does not start at midnight.
  ['America/Santiago', '2026-09-06', '2026-09-06T04:00:00.000Z', '2026-09-06T00:00:00'],
])('in %s, %s is stored and read back as the same local time', (zone, picked, stored, readBack) => {
  const [year = 0, month = 0, day = 0, hour, minute] = picked.split(/[-T:]/).map(Number);
  const value =
    hour === undefined
      ? new CalendarDate(year, month, day)
      : new CalendarDateTime(year, month, day, hour, minute);
  const isKeptIn = (given?: string) => {
    const text = formatFieldDatetime(value, given);
    if (stored) expect(text).toBe(stored);
    expect(parseFieldDatetime(text, given)?.toString()).toBe(readBack);
  };
  // The time zone of a calendar may not be that of the device.
  isKeptIn(zone);
  // Set only after the first check, so that the explicit zone is tested under the machine's own
  // zone first.
  vi.stubEnv('TZ', zone);
  isKeptIn();
});

test('reads only ISO texts, and converts them to the time zone of the device', () => {
  vi.stubEnv('TZ', 'Asia/Taipei');
  const read = (text: string | null) => parseFieldDatetime(text)?.toString();
  // Seconds are cut off, not rounded. A date without a time, as below, is read as midnight in UTC,
  // which is 08:00 in Taipei.
  expect(read('2026-07-24T02:15:59.999Z')).toBe('2026-07-24T10:15:00');
  expect(read('2026-07-24T02:15:00.000000+00:00')).toBe('2026-07-24T10:15:00');
  expect(read('2026-07-24')).toBe('2026-07-24T08:00:00');
  // The thirteenth month has a valid ISO form and is rejected only when the date is calculated.
  for (const text of [null, '', 'item 3', '2026-13-01T00:00Z']) expect(read(text)).toBeUndefined();
});

test('the start of a day is found across months, years and a skipped midnight', () => {
  expect(startOfLocalDay(new Date('2026-12-31T23:59'), 1)).toEqual(new Date('2027-01-01T00:00'));
  vi.stubEnv('TZ', 'America/Santiago');
  // On this day the clock in Santiago goes from midnight to 01:00, which is 04:00 in UTC. The
  // first moment of the day and a later one must both lead there.
  for (const moment of ['2026-09-06T04:00Z', '2026-09-06T20:00Z']) {
    expect(startOfLocalDay(new Date(moment)).toISOString()).toBe('2026-09-06T04:00:00.000Z');
  }
});

test('a time is moved into the allowed range, and the earliest time has priority', () => {
  const held = (hour: number, min: number | null, max: number | null) =>
    clampTimeToWindow(
      new Time(hour),
      min === null ? null : new Time(min),
      max === null ? null : new Time(max),
    ).hour;
  // In the last case the limits are reversed, 17 to 9. The minimum is compared first, so 8 becomes
  // 17.
  expect([held(8, 9, 17), held(18, 9, 17), held(18, 9, null), held(3, null, null), held(8, 17, 9)]).toEqual([
    9, 17, 18, 3, 17,
  ]);
});
