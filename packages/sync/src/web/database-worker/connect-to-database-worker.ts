import { systemTimers } from '@velmora/core/time/timers';
import { lifeLocksOf, MAKE_WAY, STORAGE_FAILED } from './life-lock';

const SILENT_MS = 4000;

export interface WorkerEnd {
  died(): void;
  /** Called as well if the worker ended because nothing could be written. */
  storageFailed(): void;
}

/**
 * Connects to the worker that all windows share for a database file, and starts it if there is none. It runs in the
 * process of the window that started it, and while the browser asks a question there, as before unsaved words are lost,
 * no window can connect. A second worker then opens the same file, until the first one answers or dies.
 */
export async function connectToDatabaseWorker(dbFilename: string, end: WorkerEnd): Promise<SharedWorker> {
  const shared = connectTo(`database-${dbFilename}`);
  const isSilent = await Promise.race([
    shared.answered.then(() => false),
    shared.died.then(() => null),
    shared.isSilentFor(SILENT_MS),
  ]);
  if (isSilent === null) return connectToDatabaseWorker(dbFilename, end);

  const used = isSilent ? connectTo(`stand-in for database-${dbFilename}`) : shared;
  void used.died.then(end.died);
  void used.storageFailed.then(end.storageFailed);
  if (isSilent)
    void Promise.race([shared.answered, shared.died]).then(() => used.worker.port.postMessage(MAKE_WAY));
  return used.worker;
}

/**
 * A worker sends each page the name of the lock that it holds all its life. One that hangs sends nothing, and may die
 * so: its lock is found among those that are held. Should that be the lock of the worker before it, the page connects
 * once more than it had to.
 */
function connectTo(name: string) {
  const worker = new SharedWorker(new URL('./database-worker.ts', import.meta.url), {
    /* @vite-ignore */
    name,
    type: 'module',
  });
  const answered = Promise.withResolvers<void>();
  const storageFailed = Promise.withResolvers<void>();
  const died = Promise.withResolvers<void>();
  let isWatched = false;
  const watch = (lock: string) => {
    if (isWatched) return;
    isWatched = true;
    void navigator.locks.request(lock, { mode: 'shared' }, () => died.resolve());
  };

  worker.port.addEventListener('message', ({ data }: MessageEvent<string>) => {
    if (data === STORAGE_FAILED) return storageFailed.resolve();
    watch(data);
    answered.resolve();
  });
  worker.port.start();
  const isRunning = navigator.locks.query().then(({ held = [] }) => {
    // Pages hold it too, but shared, while they hear of the death.
    const lock = held.find((each) => each.mode === 'exclusive' && each.name!.startsWith(lifeLocksOf(name)));
    if (lock) watch(lock.name!);
    return lock !== undefined;
  });

  return {
    worker,
    answered: answered.promise,
    storageFailed: storageFailed.promise,
    died: died.promise,
    /** False at once for one that only starts, however long it takes. */
    isSilentFor: async (ms: number) => {
      if (!(await isRunning)) return false;
      await new Promise<void>((resolve) => systemTimers.after(ms, resolve));
      return true;
    },
  };
}
