import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import type { Timers } from '@velmora/core/time/timers';
import type { RowSaveHint } from './row-save-hint';
import type { RowSaves } from './row-saves';

/**
 * Repeats a failed save, even if nobody types: at once when the site can be reached again, and otherwise at longer and
 * longer intervals. Returns the function that stops it.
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
    const stillFails = hasFailed();
    if (!stillFails) stopTrying = null;
    return stillFails;
  }

  const unsubscribe = hint.store.subscribe(() => {
    if (hasFailed()) stopTrying ??= retryWhileNeeded(connectivity, tryOnce, timers);
  });
  return () => {
    unsubscribe();
    stopTrying?.();
  };
}
