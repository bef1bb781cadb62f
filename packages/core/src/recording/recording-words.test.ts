/*
 * Checks how the clock texts pad, round down and stay within the limit.
 */
import { expect, test } from 'vitest';
import { clockWordsOf, recordingTimeWordsOf } from './recording-words';

test.each([
  [59, '00:59'],
  [60, '01:00'],
  [6000, '100:00'],
])('%i seconds are shown as %s', (seconds, words) => {
  expect(clockWordsOf(seconds)).toBe(words);
});

test.each([
  ['2026-07-15T02:00:00Z', '01:23 / 10:00'],
  ['2026-07-15T03:00:00Z', '00:00 / 10:00'],
  ['2026-07-14T00:00:00Z', '10:00 / 10:00'],
  ['soon', '00:00 / 10:00'],
])('the time of a recording that began at %s is %s', (startedAt, words) => {
  // Now is 02:01:23.900, so the first start gives 83.9 seconds, cut to 83.
  expect(recordingTimeWordsOf(startedAt, Date.UTC(2026, 6, 15, 2, 1, 23, 900), 600)).toBe(words);
});
