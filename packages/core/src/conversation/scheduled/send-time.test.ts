/*
 * Checks the arithmetic of send times with fixed instants and zones, so the results don't depend
 * on the clock or zone of the computer. The cases sit on the edges: a change to summer time, a day
 * that differs between zones, and the exact limits of what is allowed.
 */
import { expect, test } from 'vitest';
import {
  customSendTime,
  metaWindowWarning,
  nextMondayAtNine,
  rescheduleStart,
  sendTimeProblem,
  sendTimeWords,
  tomorrowAtNine,
} from './send-time';

const NEW_YORK = 'America/New_York';

// In the first row it is 22:00 on 7 March in New York. Nine o'clock the next day falls after the
// change, at UTC-4, so it is 13:00 UTC and not 14:00.
test.each([
  // Saturday night in New York, before the change to summer time. In Taipei it is Sunday.
  ['2026-03-08T03:00:00Z', NEW_YORK, '2026-03-08T13:00:00.000Z', '2026-03-09T13:00:00.000Z'],
  ['2026-03-08T03:00:00Z', 'Asia/Taipei', '2026-03-09T01:00:00.000Z', '2026-03-09T01:00:00.000Z'],
  // A Monday before nine o'clock.
  ['2026-03-09T00:00:00Z', 'Asia/Taipei', '2026-03-10T01:00:00.000Z', '2026-03-16T01:00:00.000Z'],
])('the two suggested times at %s in %s', (now, zone, tomorrow, monday) => {
  expect([tomorrowAtNine(now, zone), nextMondayAtNine(now, zone)]).toEqual([tomorrow, monday]);
});

// The time without a zone is read as UTC+8, so 21:00 is the same instant as 13:00 UTC. On that day
// 02:30 doesn't exist in New York and becomes 03:30.
test('a send time is shown in the given time zone, whatever its format', () => {
  expect(sendTimeWords('2026-03-08T13:00:00Z', NEW_YORK)).toBe('3月8日（週日）09:00');
  expect(sendTimeWords('2026-03-08 21:00:00', NEW_YORK)).toBe('3月8日（週日）09:00');
  const skipped = customSendTime({ year: 2026, month: 3, day: 8 }, { hour: 2, minute: 30 }, NEW_YORK);
  expect(sendTimeWords(skipped, NEW_YORK)).toBe('3月8日（週日）03:30');
});

// January to April 2026 have 31 + 28 + 31 + 30 = 120 days, so midnight on 1 May is just allowed
// and a minute later is not.
test('a send time must be at least a minute and at most 120 days ahead', () => {
  const now = '2026-01-01T00:00:00Z';
  const times = [
    '2026-01-01T00:00:59Z',
    '2026-01-01T00:01:00Z',
    '2026-05-01T00:00:00Z',
    '2026-05-01T00:01:00Z',
  ];
  expect(times.map((time) => sendTimeProblem(time, now))).toEqual(['too-soon', null, null, 'too-far']);
  expect([rescheduleStart(times[0], now), rescheduleStart(times[1], now)]).toEqual([null, times[1]]);
});

// The customer's 08:00 is read as UTC+8, which is midnight UTC. Exactly 24 hours later there is no
// warning yet, and one minute more brings it.
test("there is a warning for a reply later than Facebook's 24 hours, but not for LINE", () => {
  const chat = { external_platform: 'facebook', last_customer_message_at: '2026-01-01 08:00:00' } as const;
  expect(metaWindowWarning(chat, '2026-01-02T00:00:00Z')).toBeNull();
  expect(metaWindowWarning(chat, '2026-01-02T00:01:00Z')).toContain('Facebook');
  expect(metaWindowWarning({ ...chat, external_platform: 'line' }, '2026-02-01T00:00:00Z')).toBeNull();
});
