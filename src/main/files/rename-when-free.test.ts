/*
 * Drives renameWhenFree with a fake move and a wait that only counts, so no real time passes.
 */
import { expect, test } from 'vitest';
import { renameWhenFree } from './rename-when-free';

// 99 refusals outlast the waits of 20, 40, 80, 160, 320 and 640 ms; the next, 1280, exceeds 640.
test.each([
  ['win32', 'EPERM', 2, 'moved after 2 waits'],
  ['win32', 'EBUSY', 99, 'EBUSY after 6 waits'],
  ['win32', 'ENOENT', 1, 'ENOENT after 0 waits'],
  ['linux', 'EPERM', 1, 'EPERM after 0 waits'],
])('on %s, a file refused with %s %i times', async (platform, code, times, outcome) => {
  let refusals = times;
  let waits = 0;
  const move = async () => {
    if (refusals-- > 0) throw Object.assign(new Error(code), { code });
  };
  const moved = await renameWhenFree('a', 'b', { platform, move, wait: async () => void (waits += 1) }).then(
    () => 'moved',
    (error: Error) => error.message,
  );
  expect(`${moved} after ${waits} waits`).toBe(outcome);
});
