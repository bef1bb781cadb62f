import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { PageTreeState, PageTreeStore } from './page-tree-store';

/** If a row has not synced after this time, the program continues without it. */
export const SYNC_WAIT_MS = 5000;

/** Resolves when `holds` returns true for the tree, or when the time has run out. Never rejects. */
export function whenSynced(
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>,
  holds: (state: PageTreeState) => boolean,
  timeoutMs = SYNC_WAIT_MS,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<void> {
  if (holds(tree.getState())) return Promise.resolve();
  return new Promise((resolve) => {
    const cancelTimer = timers.after(timeoutMs, end);
    const unsubscribe = tree.subscribe((state) => {
      if (holds(state)) end();
    });

    function end(): void {
      cancelTimer();
      unsubscribe();
      resolve();
    }
  });
}
