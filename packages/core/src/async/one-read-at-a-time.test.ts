/*
 * Checks that requests during a read merge into one more read, and that a stop also drops a
 * request already noted.
 */
import { expect, test } from 'vitest';
import { createOneReadAtATime } from './one-read-at-a-time';

/**
 * A timer fires after the pending promise steps, so a following read has begun by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

test('asking several times during a read leads to one more read, and none begins after a stop', async () => {
  const endings: (() => void)[] = [];
  const stopped: boolean[] = [];
  // Each read hangs until the test calls its entry in `endings`.
  const reads = createOneReadAtATime(async (isStopped) => {
    await new Promise<void>((resolve) => endings.push(resolve));
    stopped.push(isStopped());
  });

  reads.ask();
  for (let times = 0; times < 3; times++) reads.ask();
  expect(endings).toHaveLength(1);
  endings[0]!();
  await settle();
  expect(endings).toHaveLength(2);

  reads.ask();
  reads.stop();
  endings[1]!();
  await settle();
  reads.ask();
  expect(endings).toHaveLength(2);
  expect(stopped).toEqual([false, true]);
});
