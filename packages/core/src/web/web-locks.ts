import type { PageLocks } from '../platform/platform-interfaces';
import { systemTimers, type Timers } from '../time/timers';

/** After this time, a page that holds a lock is taken to hang. A renewal of the sign-in takes less. */
const LOCK_PATIENCE_MS = 60_000;

/** Uses the browser's locks, which all pages of one origin share. If a page hangs, the next one takes over its lock. */
export function createWebLocks(
  locks: LockManager = navigator.locks,
  timers: Pick<Timers, 'after'> = systemTimers,
): PageLocks {
  return {
    async run<Answer>(name: string, work: () => Promise<Answer>, patienceMs = LOCK_PATIENCE_MS) {
      let done: Promise<Answer> | undefined;
      const patience = new AbortController();
      const stopWaiting = timers.after(patienceMs, () => patience.abort());
      const hold = () => {
        stopWaiting();
        return (done = work());
      };
      // Once the work has begun, its own result counts, even if another page takes over the lock.
      const unlessBegun = (error: unknown) => {
        if (!done) throw error;
      };

      await locks
        .request(name, { signal: patience.signal }, hold)
        .catch((error: unknown) => {
          if (done || !patience.signal.aborted) throw error;
          return locks.request(name, { steal: true }, hold);
        })
        .catch(unlessBegun);
      return done!;
    },
    runIfFree: (name, work) =>
      new Promise((resolve, reject) => {
        const hold = (lock: Lock | null) => {
          resolve(lock !== null);
          return lock && work();
        };
        locks.request(name, { ifAvailable: true }, hold).catch(reject);
      }),
  };
}
