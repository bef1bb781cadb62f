/*
 * Lets hand-driven time run out on a read that gets no answer, and checks the error.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { readThroughGap } from './read-through-gap';
import { OfflineError } from './request-failures';

test('a change before which the site stayed silent counts as not sent', async () => {
  const timers = createHandTimers();
  // Settles only when it is aborted, and passes on the reason it was given.
  const silent = ({ signal }: { signal: AbortSignal }) =>
    new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error)));
  const read = readThroughGap({ connection: undefined, timers }, silent);
  // Caught before the time passes, so that the rejection is never unhandled.
  const failure = read.catch((error: unknown) => error);
  await timers.pass(30_000);
  expect(await failure).toBeInstanceOf(OfflineError);
});
