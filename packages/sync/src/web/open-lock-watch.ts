import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** The lock that the sync client's workers take around an open. It exports no name for it. */
export const OPEN_LOCK = 'open-wasqlite-db';

export interface OpenLockWatchOptions {
  /** None where the page engine has no locks. */
  locks: Pick<LockManager, 'query' | 'request'> | undefined;
  firstLookMs?: number;
  lookEveryMs?: number;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Frees the open lock when its holder is gone. A page that the engine put aside in the middle of an open can
 * leave the lock taken by nobody, and then no page opens a database any more. A living holder is always
 * listed, so two looks in a row that find somebody waiting and nobody holding are proof. Never fails.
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
    // An engine that refuses to list its locks leaves nothing to watch.
  }
}

function isOrphaned({ held = [], pending = [] }: LockManagerSnapshot): boolean {
  const isOpenLock = (lock: LockInfo) => lock.name === OPEN_LOCK;
  return pending.some(isOpenLock) && !held.some(isOpenLock);
}
