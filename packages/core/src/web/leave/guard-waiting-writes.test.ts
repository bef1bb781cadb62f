/*
 * Runs two writes to one address through the guarded client and reads from the unsaved work,
 * before and after the first one ends, whether a close would lose something.
 */
import { expect, test } from 'vitest';
import { createHttpClient } from '../../http/http-client';
import { createUnsavedWork } from '../../workspace/unsaved-work';
import { guardWaitingWrites } from './guard-waiting-writes';

test('closing the page asks about a change that waits for an earlier one, but not after it was sent', async () => {
  const tokens = { token: () => null, ensure: async () => null };
  const work = createUnsavedWork();
  const { inTurn } = guardWaitingWrites(createHttpClient({ baseUrl: '', tokens, fetch }), work);
  let endFirst = () => {};
  const first = inTurn!('/things/1', () => new Promise<void>((resolve) => (endFirst = resolve)));
  await expect.poll(() => work.isLostBy('close')).toBe(false);

  // This write never finishes, so the last check can turn false only because it has started.
  const second = inTurn!('/things/1', () => new Promise<void>(() => {}));
  expect(work.isLostBy('close')).toBe(true);
  endFirst();
  await first;
  await expect.poll(() => work.isLostBy('close')).toBe(false);
  void second;
});
