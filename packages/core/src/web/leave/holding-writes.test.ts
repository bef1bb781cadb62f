/*
 * Queues two writes to one address behind each other and checks that `holdingWrites` counts a
 * write as unsaved while it waits, not while it runs.
 */
import { expect, test } from 'vitest';
import { createHttpClient } from '../../http/http-client';
import { createUnsavedWork } from '../../workspace/unsaved-work';
import { holdingWrites } from './holding-writes';

test('the close asks about a write that waits for an earlier one, and no longer once it is sent', async () => {
  const tokens = { token: () => null, ensure: async () => null };
  const work = createUnsavedWork();
  const { inTurn } = holdingWrites(createHttpClient({ baseUrl: '', tokens, fetch }), work);
  let endFirst = () => {};
  const first = inTurn!('/things/1', () => new Promise<void>((resolve) => (endFirst = resolve)));
  // The first write is still running here, because `endFirst` is called later. False therefore
  // means that starting is enough.
  await expect.poll(() => work.isLostBy('close')).toBe(false);

  const second = inTurn!('/things/1', () => new Promise<void>(() => {}));
  expect(work.isLostBy('close')).toBe(true);
  endFirst();
  await first;
  await expect.poll(() => work.isLostBy('close')).toBe(false);
  void second;
});
