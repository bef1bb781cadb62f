import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import type { Timers } from '@velmora/core/time/timers';

/** A store that reads from the site. */
export interface RetryableReader {
  /** Whether a read has failed or could not be sent offline. */
  needsRetry(): boolean;
  /** Repeats the read that `needsRetry` reports, if there is one. Resolves when it has ended. */
  retryRead(): Promise<void>;
}

interface ReadingStore {
  getState(): RetryableReader;
  subscribe(listener: () => void): () => void;
}

/** Repeats the failed reads of several stores, each at its own intervals. */
export function createReadRetries(
  connectivity: Connectivity,
  readers: readonly ReadingStore[],
  timers?: Timers,
) {
  let stops: (() => void)[] = [];
  const stop = () => {
    for (const stopOne of stops) stopOne();
    stops = [];
  };

  return {
    start() {
      stop();
      stops = readers.map((store) => repeatFailedReads(store, connectivity, timers));
    },
    stop,
  };
}

function repeatFailedReads(store: ReadingStore, connectivity: Connectivity, timers?: Timers): () => void {
  const needsRetry = () => store.getState().needsRetry();
  let stopRepeating: (() => void) | null = null;
  let runningRepeats = 0;
  let neededAtLastChange = false;

  const startRepeating = () => {
    stopRepeating?.();
    const readAgain = async () => {
      runningRepeats++;
      try {
        await store.getState().retryRead();
      } finally {
        runningRepeats--;
      }
      if (!needsRetry() && stopRepeating === stopThis) stopRepeating = null;
      return needsRetry();
    };
    const stopThis = retryWhileNeeded(connectivity, readAgain, timers);
    stopRepeating = stopThis;
  };

  // When a read fails, it is first repeated after the shortest interval. Other changes of the store do not restart the
  // intervals.
  const unsubscribe = store.subscribe(() => {
    const neededBefore = neededAtLastChange;
    neededAtLastChange = needsRetry();
    if (neededAtLastChange && runningRepeats === 0 && !(stopRepeating && neededBefore)) startRepeating();
  });

  // A read that had already failed before the start is only repeated when the connection returns.
  const startWhenOffline = (online: boolean) => {
    if (!online && needsRetry() && !stopRepeating) startRepeating();
  };
  const stopWaiting = needsRetry() ? connectivity.subscribe(startWhenOffline) : null;
  startWhenOffline(connectivity.isOnline());

  return () => {
    unsubscribe();
    stopWaiting?.();
    stopRepeating?.();
  };
}
