import { afterAll, afterEach, beforeEach } from 'vitest';

/**
 * Starts what the tests of a file share before the first of them, and ends it after the last. After a failed test it is
 * restarted, so that the next test does not depend on what the failed one left behind.
 */
export function sharedByTests(start: () => Promise<unknown>, end: () => Promise<unknown>): void {
  let isUp = false;
  async function endOnce(): Promise<void> {
    if (!isUp) return;
    isUp = false;
    await end();
  }
  beforeEach(async () => {
    if (!isUp) await start();
    isUp = true;
  });
  afterEach(({ task }) => (task.result?.state === 'fail' ? endOnce() : undefined));
  afterAll(endOnce);
}
