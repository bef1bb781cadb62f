/*
 * Checks when a failed body read is repeated, with timers moved by hand and a connection that can
 * be switched off and on. The simulated read fails with a fixed status, so `load` never settles
 * and `seconds` collects the time of its calls.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { createListeners } from '@velmora/core/async/listeners';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createBodyRead } from './body-read';
import { isRetryable } from '@velmora/core/http/is-retryable';

function failingRead(status: number) {
  const timers = createHandTimers(0);
  const changes = createListeners<[boolean]>();
  let online = true;
  const connectivity = { isOnline: () => online, subscribe: changes.on };
  const read = createBodyRead({ connectivity, timers, onFailed() {} });
  const seconds: number[] = [];
  void read.load(async () => {
    seconds.push(timers.now() / 1000);
    throw new HttpError(status, 'no');
  });
  // The assignment runs before `tell`, so `isOnline` already gives the new state when the
  // listeners are called.
  return { read, timers, seconds, setOnline: (next: boolean) => changes.tell((online = next)) };
}

test('only temporary failures are repeated', () => {
  const passing = [400, 403, 404, 408, 409, 422, 429, 500, 503].filter((status) =>
    isRetryable(new HttpError(status, 'no')),
  );
  expect(passing).toEqual([408, 429, 500, 503]);
  expect(isRetryable(new TypeError('Failed to fetch'))).toBe(true);
});

test('the pauses double up to 30 s, start again after a lost connection, and end with `stop`', async () => {
  const { read, timers, seconds, setOnline } = failingRead(503);
  await timers.pass(100_000);
  // The pauses are 1, 2, 4, 8, 16, 30 and 30 s. `splice(0)` also empties the list for the second
  // half.
  expect(seconds.splice(0)).toEqual([0, 1, 3, 7, 15, 31, 61, 91]);

  setOnline(false);
  await timers.pass(100_000);
  setOnline(true);
  await timers.pass(3000);
  read.stop();
  await timers.pass(100_000);
  // The lost connection cancels the timer and resets the count, so the read runs at once at 200 s
  // and then pauses 1 and 2 s. `stop` cancels the try due at 207 s.
  expect(seconds).toEqual([200, 201, 203]);
});

test('a refused read is only repeated when the connection was lost and has returned', async () => {
  const { timers, seconds, setOnline } = failingRead(403);
  await timers.pass(100_000);
  setOnline(false);
  setOnline(true);
  await timers.pass(100_000);
  // A 403 starts no timer, so only the returning connection ends the wait. The second refusal
  // waits again, because `load` resets `hasDropped` before each read.
  expect(seconds).toEqual([0, 100]);
});
