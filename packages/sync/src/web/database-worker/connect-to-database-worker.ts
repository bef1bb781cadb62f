/** Connects to the worker that all windows share for a database file, and starts it if there is none. */
export function connectToDatabaseWorker(dbFilename: string): SharedWorker {
  return new SharedWorker(new URL('./database-worker.ts', import.meta.url), {
    /* @vite-ignore */
    name: `database-${dbFilename}`,
    type: 'module',
  });
}

/** Calls back once the worker has died. It sends each page the name of a lock that it holds all its life. */
export function onWorkerDeath({ port }: SharedWorker, died: () => void): void {
  port.addEventListener(
    'message',
    ({ data }: MessageEvent<string>) => void navigator.locks.request(data, { mode: 'shared' }, died),
    { once: true },
  );
  port.start();
}
