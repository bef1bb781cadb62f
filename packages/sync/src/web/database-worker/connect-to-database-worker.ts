import { lifeLocksOf, STORAGE_FAILED } from './life-lock';

/** Connects to the worker that all windows share for a database file, and starts it if there is none. */
export function connectToDatabaseWorker(dbFilename: string): SharedWorker {
  return new SharedWorker(new URL('./database-worker.ts', import.meta.url), {
    /* @vite-ignore */
    name: workerNameOf(dbFilename),
    type: 'module',
  });
}

const workerNameOf = (dbFilename: string) => `database-${dbFilename}`;

export interface WorkerEnd {
  died(): void;
  /** Called as well if the worker ended because nothing could be written. */
  storageFailed(): void;
}

/**
 * Calls back once the worker has died. It sends each page the name of its lock. One that hangs sends nothing, and may
 * die so, as when a window opens just before another crashes: its lock is found among those that are held. Should that
 * be the lock of the worker before it, the page connects once more than it had to.
 */
export function onWorkerDeath(
  { port }: SharedWorker,
  dbFilename: string,
  { died, storageFailed }: WorkerEnd,
): void {
  let isWatched = false;
  const watch = (lock: string) => {
    if (isWatched) return;
    isWatched = true;
    void navigator.locks.request(lock, { mode: 'shared' }, died);
  };
  port.addEventListener('message', ({ data }: MessageEvent<string>) =>
    data === STORAGE_FAILED ? storageFailed() : watch(data),
  );
  port.start();
  const names = lifeLocksOf(workerNameOf(dbFilename));
  void navigator.locks.query().then(({ held = [] }) => {
    // Pages hold it too, but shared, while they hear of the death.
    const lock = held.find(({ name, mode }) => mode === 'exclusive' && name!.startsWith(names));
    if (lock) watch(lock.name!);
  });
}
