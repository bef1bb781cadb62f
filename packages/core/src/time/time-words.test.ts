import { expect, test } from 'vitest';
import {
  formatDate,
  formatDayAndTime,
  formatFullTime,
  formatRelativeTime,
  formatTime,
  getDateKey,
  serverTimeMs,
} from './time-words';

test('a time is read in the time zone in which it was written', () => {
  const moment = Date.UTC(2026, 8, 11, 12, 37);
  for (const written of [
    '2026-09-11 20:37:00',
    ' 2026-09-11 20:37 ',
    '2026-09-11T20:37:00+08:00',
    '2026-09-11T12:37:00.000000Z',
    '2026-09-11 12:37:00z',
    '2026-09-11T07:37:00-0500',
  ]) {
    expect(serverTimeMs(written), written).toBe(moment);
  }
});

test('a text that is not a time gives an empty text', () => {
  for (const written of ['', null, undefined, 'soon', 'May 5', '2026-09-11', '2026-13-11 20:37:00']) {
    const shown = [getDateKey, formatRelativeTime, formatTime, formatFullTime, formatDate].map((format) =>
      format(written, new Date()),
    );
    expect(shown, String(written)).toEqual(['', '', '', '', '']);
    expect(serverTimeMs(written)).toBeNull();
  }
});

test('times are shown in the time zone of Taipei', () => {
  expect(formatTime('2026-09-10T16:05:00Z')).toBe('00:05');
  expect(formatFullTime('2026-09-10T16:05:09Z')).toBe('2026-09-11 00:05:09');
  expect(formatDate('2026-09-10T16:05:00Z')).toBe('2026年9月11日');
  expect(getDateKey('2026-09-10T16:05:00Z')).toBe('2026-09-11');
});

test.each([
  ['2026-09-12 00:00:30', '00:00'],
  ['2026-09-13 08:00:00', '08:00'],
  ['2026-09-11 23:59:00', '昨天'],
  ['2026-09-10 23:59:00', '2 天前'],
  ['2026-09-06 00:00:00', '6 天前'],
  ['2026-09-05 23:59:00', '2026/9/5'],
])('just after midnight in Taipei, the list shows %s as %s', (written, shown) => {
  expect(formatRelativeTime(written, new Date('2026-09-12T00:01:00+08:00'))).toBe(shown);
});

test('a log leaves out the parts of the date that are not needed', () => {
  const now = new Date('2027-01-01T03:00:00+08:00');
  const shown = ['2026-12-31T16:00:00Z', '2026-12-31T15:59:00Z', '2026-12-30T01:00:00Z', 'soon'].map((time) =>
    formatDayAndTime(time, now),
  );
  expect(shown).toEqual(['今天 00:00', '昨天 23:59', '2026/12/30 09:00', '']);
  expect(formatDayAndTime('2026-10-06T01:00:00Z', new Date('2026-12-31T03:00:00Z'))).toBe('10/06 09:00');
});
