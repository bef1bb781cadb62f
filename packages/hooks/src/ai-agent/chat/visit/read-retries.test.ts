/*
 * Checks when failed reads are repeated, using a clock and a connection that the tests move by
 * hand. A small store stands for the site's reader and records the second of each read, so each
 * test compares a list of times.
 */
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { createReadRetries } from './read-retries';

/** A store whose reads take a second, and fail unless `site.isUp`. */
function storeWithRead({ online = true, failed = false } = {}) {
  const timers = createHandTimers(0);
  const connectivity = createHandConnectivity(online);
  const site = { isUp: false, askedAt: [] as number[] };
  const store = createStore(() => ({
    failed,
    // The written return type is needed because `store` is used in its own initializer, where
    // TypeScript could not infer it.
    needsRetry: (): boolean => store.getState().failed,
    async retryRead() {
      if (!store.getState().failed) return;
      site.askedAt.push(timers.now() / 1000);
      // Clearing the flag makes the failure a second later look like a new one. The retries ignore
      // it because their own read is still running, so the intervals keep growing.
      store.setState({ failed: false });
      await new Promise<void>((resolve) => timers.after(1000, resolve));
      store.setState({ failed: !site.isUp });
    },
  }));
  const reads = createReadRetries(connectivity, [store], timers);
  reads.start();
  const pass = (seconds: number) => timers.pass(seconds * 1000);
  return { store, reads, site, connectivity, pass };
}

test('a read that fails online is repeated at longer and longer intervals until it succeeds', async () => {
  const { store, site, pass } = storeWithRead();
  store.setState({ failed: true });
  await pass(10);
  // An unrelated change at second 10 must not restart the intervals, or a read would follow at 15.
  store.setState({});
  await pass(20);
  site.isUp = true;
  await pass(600);
  // Each read takes a second and the waits are 5, 15 and 30: 0 + 5 = 5, 6 + 15 = 21, 22 + 30 = 52.
  expect(site.askedAt).toEqual([5, 21, 52]);
});

test('after a success, the next failure begins with the shortest interval again', async () => {
  const { store, site, pass } = storeWithRead();
  store.setState({ failed: true });
  await pass(25);
  store.setState({ failed: false });
  store.setState({ failed: true });
  await pass(6);
  // The new failure at 25 replaces the repeat that was due at 52, and 25 + 5 = 30.
  expect(site.askedAt).toEqual([5, 21, 30]);
});

test.each([
  [true, [100]],
  [false, [100, 101, 107]],
])(
  'if the connection returns twice, there are never two reads at once (the site is up: %s)',
  async (isUp, askedAt) => {
    const { store, site, connectivity, pass } = storeWithRead({ online: false });
    site.isUp = isUp;
    store.setState({ failed: true });
    await pass(100);
    for (const online of [true, false, true]) connectivity.set(online);
    await pass(20);
    // The second return comes during the read of 100. If that read fails, another follows at its
    // end, 101, and the next at 102 + 5 = 107.
    expect(site.askedAt).toEqual(askedAt);
  },
);

test('a read that had failed before the start waits until the connection returns, and stopping ends all retries', async () => {
  const { reads, site, connectivity, pass } = storeWithRead({ failed: true });
  await pass(100);
  connectivity.set(false);
  connectivity.set(true);
  reads.stop();
  await pass(100);
  connectivity.set(false);
  connectivity.set(true);
  expect(site.askedAt).toEqual([100]);
});
