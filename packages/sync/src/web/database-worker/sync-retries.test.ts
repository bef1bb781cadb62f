/*
 * Checks how the pauses between sync tries grow, start over and end early, by calling the patched
 * prototype methods on a bare object under fake time. The prototype is patched before each test
 * and restored after it, so wrappers do not pile up.
 */
import { AbstractStreamingSyncImplementation } from '@powersync/shared-internals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { spaceOutRetries } from './sync-retries';

interface Loop {
  delayRetry(signal: AbortSignal, ms: number, isReconnect?: boolean): Promise<void>;
  updateSyncStatus(core: object): void;
}
const prototype = AbstractStreamingSyncImplementation.prototype as unknown as Loop;
const { delayRetry, updateSyncStatus } = prototype;
const worker = new EventTarget();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('self', worker);
  // Must precede `spaceOutRetries`, which captures this stub as the method its wrapper calls.
  prototype.updateSyncStatus = () => {};
  spaceOutRetries();
});
afterEach(() => {
  Object.assign(prototype, { delayRetry, updateSyncStatus });
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function failingSync() {
  // With no `downloadError` in the status, `delayRetry` skips the write that would need an
  // adapter.
  const loop: Loop = Object.assign(Object.create(prototype), {
    syncStatus: {},
    checkpoints: { waitForCheckpointWaiter: () => new Promise(() => {}) },
  });
  const { signal } = new AbortController();
  /** In whole seconds, because the client varies each pause by a tenth. */
  const pause = async () => {
    const start = Date.now();
    const end = loop.delayRetry(signal, 2000, true).then(() => Date.now() - start);
    await vi.runAllTimersAsync();
    return Math.round((await end) / 1000);
  };
  return { loop, signal, pause };
}

test('the pauses between tries grow until the sync connects', async () => {
  const { loop, pause } = failingSync();
  expect([await pause(), await pause(), await pause()]).toEqual([1, 2, 4]);
  loop.updateSyncStatus({ connected: false });
  // A status that is not connected keeps the count of 3, so the fourth pause continues from there.
  expect(await pause()).toBeGreaterThan(6);
  loop.updateSyncStatus({ connected: true });
  expect(await pause()).toBe(1);
});

test('a device that comes online tries at once', async () => {
  const { loop, signal } = failingSync();
  // The fake clock stands still here, so the pause can only end through the event.
  const next = loop.delayRetry(signal, 2000, true);
  worker.dispatchEvent(new Event('online'));
  await next;
});
