import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { expect, onTestFinished, test, vi } from 'vitest';
import { connectToDatabaseWorker } from './connect-to-database-worker';
import { lifeLocksOf } from './life-lock';

test('a connection that was made while a worker was ending is made again', async () => {
  const made: object[] = [];
  const ended = Promise.withResolvers<void>();
  /** The browser loses the first connection: no message arrives over it, and no worker runs. */
  class FakeSharedWorker {
    port: MessagePort;

    constructor(_: URL, { name }: { name: string }) {
      const { port1, port2 } = new MessageChannel();
      this.port = port1;
      if (made.push(this) === 1) return;
      const lock = lifeLocksOf(name) + made.length;
      void navigator.locks.request(lock, () => {
        port2.postMessage(lock);
        return ended.promise;
      });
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

  ended.resolve();
  await expect.poll(() => died.mock.calls.length).toBe(1);
});
