import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** The lock that the sync client's workers hold while they open a database. The client does not export its name. */
export const OPEN_LOCK = 'open-wasqlite-db';

export interface OpenLockWatchOptions {
  /** Undefined if the browser does not support locks. */
  locks: Pick<LockManager, 'query' | 'request'> | undefined;
  firstLookMs?: number;
  lookEveryMs?: number;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Releases the lock for opening a database if its holder is gone. If the browser suspends a page during an open, the
 * lock can stay taken although nobody holds it, and then no page can open a database. A living holder is always
 * listed. So if two checks in a row find a waiting page and no holder, the lock can be released. Never fails.
 */
export async function freeAnOrphanedOpenLock(
  opening: Promise<unknown>,
  { locks, firstLookMs = 2000, lookEveryMs = 1000, timers = systemTimers }: OpenLockWatchOptions,
): Promise<void> {
  let settled = false;
  const end = opening.then(
    () => void (settled = true),
    () => void (settled = true),
  );
  const pause = (ms: number) =>
    new Promise<void>((resolve) => {
      const cancel = timers.after(ms, resolve);
      void end.then(() => {
        cancel();
        resolve();
      });
    });

  if (!locks) return;
  try {
    let wasOrphaned = false;
    await pause(firstLookMs);
    while (!settled) {
      const orphaned: boolean = isOrphaned(await locks.query());
      const steals: boolean = orphaned && wasOrphaned && !settled;
      if (steals) await locks.request(OPEN_LOCK, { steal: true }, () => {});
      wasOrphaned = orphaned && !steals;
      await pause(lookEveryMs);
    }
  } catch {
    // If the browser refuses to list its locks, there is nothing to watch.
  }
}

function isOrphaned({ held = [], pending = [] }: LockManagerSnapshot): boolean {
  const isOpenLock = (lock: LockInfo) => lock.name === OPEN_LOCK;
  return pending.some(isOpenLock) && !held.some(isOpenLock);
}
