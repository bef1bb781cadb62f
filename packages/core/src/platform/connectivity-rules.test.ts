/*
 * Checks the rules for reading and retrying around a connection that comes and goes. Connectivity
 * is faked with plain objects, and hand timers let hours pass without waiting.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { retryWithPauses } from './retry-with-pauses';
import { readWhenOnline } from './read-when-online';
import { recheckConnection } from './recheck-connection';
import { watchBackOnline } from './watch-back-online';

test('no read is sent while offline', async () => {
  const read = vi.fn(async () => 'answer');
  expect(await readWhenOnline({ isOnline: () => false }, read)).toBe('needs-connection');
  expect(read).not.toHaveBeenCalled();
  expect(await readWhenOnline({ isOnline: () => true }, read)).toBe('answer');
});

test('a read that fails because the device went offline needs a connection', async () => {
  let online = true;
  const fail = async () => {
    // The connection drops during the read, so checking isOnline only beforehand would miss it.
    online = false;
    return null;
  };
  expect(await readWhenOnline({ isOnline: () => online }, fail)).toBe('needs-connection');
});

test('only a change from offline to online counts as being back', () => {
  let tell: (online: boolean) => void = () => {};
  const onBack = vi.fn();
  const subscribe = (listener: typeof tell) => {
    tell = listener;
    return () => {};
  };
  watchBackOnline({ isOnline: () => true, subscribe }, onBack);
  // The device was already online, so this first report is no change.
  tell(true);
  expect(onBack).not.toHaveBeenCalled();
  tell(false);
  tell(true);
  expect(onBack).toHaveBeenCalledTimes(1);
});

test('a failed check counts as offline', async () => {
  const isOnline = () => true;
  expect(await recheckConnection({ isOnline })).toBe(true);
  // Without a recheck, isOnline decides. A recheck that rejects outweighs an isOnline that still
  // says true.
  expect(await recheckConnection({ isOnline, recheck: () => Promise.reject(new Error()) })).toBe(false);
});

test('a read is repeated while online until it succeeds', async () => {
  const timers = createHandTimers();
  let online = false;
  // A rejection and true each lead to another try, while false ends the retrying. That makes three
  // calls.
  const answers = [() => Promise.reject(new Error()), async () => true, async () => false];
  const tryOnce = vi.fn(() => answers.shift()!());
  retryWithPauses({ isOnline: () => online }, tryOnce, timers);
  // While offline, the pauses pass without using up an answer.
  await timers.pass(3_600_000);
  expect(tryOnce).not.toHaveBeenCalled();
  online = true;
  await timers.pass(3_600_000);
  expect(tryOnce).toHaveBeenCalledTimes(3);

  // Calling the returned function at once cancels the retrying before its first try, so the count
  // stays at 3.
  retryWithPauses({ isOnline: () => online }, tryOnce, timers)();
  await timers.pass(3_600_000);
  expect(tryOnce).toHaveBeenCalledTimes(3);
});
