import type { SignInLock } from '../sign-in/token-source';
import { systemTimers, type Timers } from '../time/timers';

/** Longer than anything that is done under a lock. */
export const LOCK_PATIENCE_MS = 60_000;

/** The browser's locks, which all pages of one origin share. A page that hangs loses its lock to the next one. */
export function createWebLocks(
  locks: LockManager = navigator.locks,
  timers: Pick<Timers, 'after'> = systemTimers,
): SignInLock {
  return {
    async run<Answer>(name: string, work: () => Promise<Answer>) {
      let done: Promise<Answer> | undefined;
      const patience = new AbortController();
      const stopWaiting = timers.after(LOCK_PATIENCE_MS, () => patience.abort());
      const hold = () => {
        stopWaiting();
        return (done = work());
      };
      // Once the work has begun, its own end counts, even if the lock is taken away meanwhile.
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
  };
}
