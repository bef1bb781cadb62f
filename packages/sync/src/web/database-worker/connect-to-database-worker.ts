import { systemTimers } from '@velmora/core/time/timers';
import { lifeLocksOf, MAKE_WAY, STORAGE_FAILED } from './life-lock';

/** After this time a worker that says nothing is connected to once more. If it stays silent, it hangs. */
const SILENT_MS = 2000;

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
  const name = `database-${dbFilename}`;
  const shared = await connectTo(name);
  const used = shared.hangs ? await connectTo(`stand-in for ${name}`) : shared;
  void used.died.then(end.died);
  void used.storageFailed.then(end.storageFailed);
  if (shared.hangs)
    void Promise.race([shared.answered, shared.died]).then(() => used.worker.port.postMessage(MAKE_WAY));
  return used.worker;
}

interface Connection {
  worker: SharedWorker;
  answered: Promise<void>;
  died: Promise<void>;
  storageFailed: Promise<void>;
}

/**
 * Settles once the worker has answered, or hangs. The browser loses a connection that is made while a worker is ending,
 * as happens when all windows open the database anew, and nothing ever comes over it.
 */
async function connectTo(name: string, wasSilent = false): Promise<Connection & { hangs: boolean }> {
  const connection = beginConnection(name);
  const outcome = await Promise.race([
    connection.answered.then(() => 'answered'),
    connection.died.then(() => 'died'),
    new Promise<string>((resolve) => systemTimers.after(SILENT_MS, () => resolve('silent'))),
  ]);
  if (outcome === 'answered') return { ...connection, hangs: false };
  // One that only starts may take longer on a busy computer.
  const isRunning = outcome === 'silent' && (await lifeLockOf(name)) !== undefined;
  if (isRunning && wasSilent) return { ...connection, hangs: true };
  return connectTo(name, isRunning);
}

/**
 * A worker sends each page the name of the lock that it holds all its life. One that hangs sends nothing, and may die
 * so: its lock is found among those that are held. Should that be the lock of the worker before it, the page connects
 * once more than it had to.
 */
function beginConnection(name: string): Connection {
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
  void lifeLockOf(name).then((lock) => lock !== undefined && watch(lock));

  return {
    worker,
    answered: answered.promise,
    died: died.promise,
    storageFailed: storageFailed.promise,
  };
}

async function lifeLockOf(workerName: string): Promise<string | undefined> {
  const { held = [] } = await navigator.locks.query();
  // Pages hold it too, but shared, while they hear of the death.
  return held.find((each) => each.mode === 'exclusive' && each.name!.startsWith(lifeLocksOf(workerName)))
    ?.name;
}
