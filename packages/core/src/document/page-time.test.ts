/*
 * Checks that page times from synced rows and from responses can be compared and sorted together.
 */
import { expect, test } from 'vitest';
import { asSyncedPageTime, parsePageTime } from './page-time';
import { recentPages } from './tree/recent-pages';

test('the same time is read from a synced row and from a response, although they have different formats', () => {
  expect(parsePageTime('2026-07-01T16:00:00.000000')).toBe(parsePageTime('2026-07-01T08:00:00Z'));
});

test('a page that was just renamed comes before one that was synced a minute ago', () => {
  // The renamed page's 08:00 UTC becomes 16:00 in Taipei, one minute after this. Unconverted, its
  // text would sort as older.
  const synced = { updated_at: '2026-07-01T15:59:00.000000' };
  const renamed = { updated_at: asSyncedPageTime('2026-07-01T08:00:00Z') };
  expect(recentPages([synced, renamed])).toEqual([renamed, synced]);
});
