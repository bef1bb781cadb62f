import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { readAgainOnlineWhileOwed } from '@velmora/core/platform/read-again-online-while-owed';
import type { Timers } from '@velmora/core/time/timers';
import type { RowSaveHint } from './row-save-hint';
import type { RowSaves } from './row-saves';

/**
 * A box whose save failed says that it will try again. So it does, also while nobody types: at once when the site is
 * back, and otherwise with ever longer waits. Returns the function that ends this.
 */
export function saveAgainWhileFailed(
  { hint, saves }: { hint: Pick<RowSaveHint, 'store'>; saves: Pick<RowSaves, 'flushEverything'> },
  connectivity: Connectivity,
  timers?: Pick<Timers, 'after'>,
): () => void {
  let stopTrying: (() => void) | null = null;
  const hasFailed = () => hint.store.getState().state === 'error';

  async function tryOnce(): Promise<boolean> {
    await saves.flushEverything();
    const isOwed = hasFailed();
    if (!isOwed) stopTrying = null;
    return isOwed;
  }

  const unsubscribe = hint.store.subscribe(() => {
    if (hasFailed()) stopTrying ??= readAgainOnlineWhileOwed(connectivity, tryOnce, timers);
  });
  return () => {
    unsubscribe();
    stopTrying?.();
  };
}
