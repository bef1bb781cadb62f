/*
 * Runs the real connection code against a fake `SharedWorker` and the browser's real locks, where
 * a held lock stands for a living worker. The first connection stays silent and the second is sent
 * the lock's name. The code must therefore drop one and watch the other until the lock is
 * released.
 */
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { expect, onTestFinished, test, vi } from 'vitest';
import { connectToDatabaseWorker } from './connect-to-database-worker';
import { lifeLocksOf } from './life-lock';

test.for([
  ['that was made while a worker was ending', { isRunning: false }],
  ['to which a slow worker has not responded yet', { isRunning: true }],
] as const)('a connection %s is made again, and only the second one is used', async ([, { isRunning }]) => {
  const made: object[] = [];
  const ended = Promise.withResolvers<void>();
  const lock = lifeLocksOf('database-lost.db');
  const runWorker = () =>
    new Promise<void>((resolve) => {
      // Resolves only once the lock is granted, so in the running case the lock is already held
      // before the first connection.
      void navigator.locks.request(lock, () => {
        resolve();
        return ended.promise;
      });
    });
  if (isRunning) await runWorker();
  /** No message arrives over the first connection. */
  class FakeSharedWorker {
    port: MessagePort;

    constructor() {
      const { port1, port2 } = new MessageChannel();
      this.port = port1;
      if (made.push(this) === 1) return;
      if (!isRunning) void runWorker();
      port2.postMessage(lock);
    }
  }
  vi.stubGlobal('SharedWorker', FakeSharedWorker);
  onTestFinished(() => {
    vi.unstubAllGlobals();
    ended.resolve();
  });

  let worker: object | undefined;
  const died = vi.fn<() => void>();
  void connectToDatabaseWorker('lost.db', { died, storageFailed() {} }).then((used) => (worker = used));
  await passTimeUntil(() => worker);
  expect(made.indexOf(worker!)).toBe(1);
  const { pending } = await navigator.locks.query();
  // If the first connection's lock request were not aborted, the running case would list this name
  // twice.
  expect(pending!.map(({ name }) => name)).toEqual([lock]);

  ended.resolve();
  await expect.poll(() => died.mock.calls.length).toBe(1);
});
