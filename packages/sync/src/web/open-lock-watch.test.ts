/*
 * Runs the watch for an orphaned open lock on hand-moved timers, with a scripted lock list in
 * place of the browser's. The first test notes the time of each request for the lock and compares
 * these times with the pattern of checks. The second covers the two ways in which a watch ends
 * early.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { freeAnOrphanedOpenLock, OPEN_LOCK } from './open-lock-watch';

/**
 * Watches an open that never ends, and returns the times at which its lock was taken over. `looks` has the locks for
 * each check.
 */
async function takeOversDuring(looks: { held: boolean; pending: boolean }[]) {
  const timers = createHandTimers(0);
  const takeOvers: number[] = [];
  let look = 0;
  const lock = [{ name: OPEN_LOCK } as LockInfo];
  void freeAnOrphanedOpenLock(new Promise(() => {}), {
    timers,
    locks: {
      async query() {
        const now = looks[look++] ?? looks.at(-1)!;
        return { held: now.held ? lock : [], pending: now.pending ? lock : [] };
      },
      request: (async () => void takeOvers.push(timers.now())) as unknown as LockManager['request'],
    },
  });
  // The checks come at 2000, 3000 and so on, so this stops 900 ms after the last scripted one. Two
  // looks give 3900, which is before a third check at 4000.
  await timers.pass(1900 + looks.length * 1000);
  return takeOvers;
}

test('the lock is only taken over if nobody holds it: two checks in a row find a waiting page and no holder', async () => {
  const orphaned = { held: false, pending: true };
  const living = { held: true, pending: true };
  const idle = { held: false, pending: false };
  expect(await takeOversDuring([orphaned, orphaned])).toEqual([3000]);
  // A takeover resets the count: the check at 4000 only counts as the first again, and the next
  // takeover comes at 5000.
  expect(await takeOversDuring([orphaned, orphaned, orphaned, orphaned])).toEqual([3000, 5000]);
  expect(await takeOversDuring([orphaned, living, orphaned, idle])).toEqual([]);
  expect(await takeOversDuring([living, orphaned, living])).toEqual([]);
});

test('an open that ends in time is never checked, and if the browser refuses to list locks, the watch ends', async () => {
  const timers = createHandTimers(0);
  const query = () => Promise.reject(new Error('looked'));
  const locks = { query, request: query } as unknown as LockManager;
  // No time passes here, so this only resolves because the failed open cuts the first pause short.
  await freeAnOrphanedOpenLock(Promise.reject(new Error('failed')), { locks, timers });
  const watch = freeAnOrphanedOpenLock(new Promise(() => {}), { locks, timers });
  await timers.pass(2000);
  await watch;
});
