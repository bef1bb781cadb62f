import { systemTimers } from '@velmora/core/time/timers';
import { lifeLocksOf, END_TEMPORARY_WORKER, STORAGE_FAILED } from './life-lock';

/** If a worker sends nothing for this long, another connection is made. If it then still sends nothing, it hangs. */
const SILENT_MS = 2000;

export interface WorkerEnd {
  died(): void;
  /** Also called if the worker ended because nothing could be written. */
  storageFailed(): void;
}

/**
 * Connects to the worker that all windows share for a database file, and starts it if there is none. It runs in the
 * process of the window that started it. While the browser shows a dialog there, such as the question before unsaved
 * text is lost, no other window can connect. A second worker then opens the same file, until the first one responds
 * or ends.
 */
export async function connectToDatabaseWorker(dbFilename: string, end: WorkerEnd): Promise<SharedWorker> {
  const name = `database-${dbFilename}`;
  const shared = await connectTo(name);
  const used = shared.hangs ? await connectTo(`stand-in for ${name}`) : shared;
  void used.died.then(end.died);
  void used.storageFailed.then(end.storageFailed);
  if (shared.hangs)
    void Promise.race([shared.answered, shared.died]).then(() =>
      used.worker.port.postMessage(END_TEMPORARY_WORKER),
    );
  return used.worker;
}

interface Connection {
  worker: SharedWorker;
  answered: Promise<void>;
  died: Promise<void>;
  storageFailed: Promise<void>;
}

/**
 * Settles when the worker has responded, or hangs. If a connection is made while a worker is ending, the browser
 * loses it, and no message ever arrives over it. This happens when all windows open the database again.
 */
async function connectTo(name: string, wasSilent = false): Promise<Connection & { hangs: boolean }> {
  const replaced = new AbortController();
  const connection = beginConnection(name, replaced.signal);
  const outcome = await Promise.race([
    connection.answered.then(() => 'answered'),
    connection.died.then(() => 'died'),
    new Promise<string>((resolve) => systemTimers.after(SILENT_MS, () => resolve('silent'))),
  ]);
  if (outcome === 'answered') return { ...connection, hangs: false };
  // A worker that is only starting may take longer on a busy computer.
  const isRunning = outcome === 'silent' && (await lifeLockOf(name)) !== undefined;
  if (isRunning && wasSilent) return { ...connection, hangs: true };
  replaced.abort();
  return connectTo(name, isRunning);
}

/**
 * A worker holds a lock until it ends, and sends the lock's name to each page. A worker that hangs sends nothing, so
 * its lock is searched among all held locks. If that turns out to be the previous worker's lock, the page only makes
 * one unnecessary connection.
 */
function beginConnection(name: string, replaced: AbortSignal): Connection {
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
    const request = { mode: 'shared', signal: replaced } as const;
    navigator.locks.request(lock, request, () => died.resolve()).catch(() => {});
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
  // Pages hold the lock too, but in shared mode, when they are notified of the worker's end.
  return held.find((each) => each.mode === 'exclusive' && each.name!.startsWith(lifeLocksOf(workerName)))
    ?.name;
}
