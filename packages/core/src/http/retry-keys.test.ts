/*
 * Checks how long a failed create keeps its key, with the same name for each create.
 */
import { expect, it } from 'vitest';
import { createRetryKeys } from './retry-keys';

it('keeps the key of a failed create until the list was read again, by a read that began after the failure', async () => {
  const keys = createRetryKeys();
  const sent: string[] = [];
  const create = (fails = false) =>
    keys
      .send('未命名', async (key) => {
        sent.push(key);
        if (fails) throw new Error('lost');
      })
      .catch(() => {});

  const readBefore = keys.beginRead();
  await create(true);
  // This read began when no create had failed yet, so it forgets nothing.
  readBefore();
  await create(true);
  const readAfter = keys.beginRead();
  readAfter();
  await create();
  await create();
  expect(sent[1]).toBe(sent[0]);
  // Four creates use three keys, because the two failures share one.
  expect(new Set(sent).size).toBe(3);
});
