/*
 * Puts renameWhenFree and removeWhenFree through the same cases, with one fake action that fails a
 * given number of times and a wait that only counts.
 */
import { expect, test } from 'vitest';
import { removeWhenFree, renameWhenFree } from './when-free';

// Two refusals cost 20 and 40 ms, then the third try succeeds. ENOENT is not a code of a held
// file, so it is thrown at once.
test.each([
  ['win32', 'EPERM', 2, 'moved after 2 waits'],
  ['win32', 'EBUSY', 99, 'EBUSY after 6 waits'],
  ['win32', 'ENOENT', 1, 'ENOENT after 0 waits'],
  ['linux', 'EPERM', 1, 'EPERM after 0 waits'],
])('on %s, if changing a file fails with %s %i times: %s', async (platform, code, times, outcome) => {
  let refusals: number;
  let waits: number;
  const act = async () => {
    if (refusals-- > 0) throw Object.assign(new Error(code), { code });
  };
  const wait = async () => void (waits += 1);
  for (const moving of [
    () => renameWhenFree('a', 'b', { platform, move: act, wait }),
    () => removeWhenFree('a', { platform, remove: act, wait }),
  ]) {
    // Reset for both functions, since the first run uses the refusals up.
    refusals = times;
    waits = 0;
    const moved = await moving().then(
      () => 'moved',
      (error: Error) => error.message,
    );
    expect(`${moved} after ${waits} waits`).toBe(outcome);
  }
});
