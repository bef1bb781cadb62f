import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { readAgainOnlineWhileOwed } from '@velmora/core/platform/read-again-online-while-owed';
import type { Timers } from '@velmora/core/time/timers';

/** A store that reads from the site. It "owes" a read if one has failed or could not be sent offline. */
export interface OwingReader {
  owesRead(): boolean;
  /** Repeats the owed read, if there is one, and resolves when it has ended. */
  backOnline(): Promise<void>;
}

interface ReadingStore {
  getState(): OwingReader;
  subscribe(listener: () => void): () => void;
}

export interface OwedReads {
  start(): void;
  stop(): void;
}

/** Repeats the owed reads of several stores, each at its own intervals. */
export function createOwedReads(
  connectivity: Connectivity,
  readers: readonly ReadingStore[],
  timers?: Timers,
): OwedReads {
  let stops: (() => void)[] = [];
  const stop = () => {
    for (const stopOne of stops) stopOne();
    stops = [];
  };

  return {
    start() {
      stop();
      stops = readers.map((store) => repeatOwedReads(store, connectivity, timers));
    },
    stop,
  };
}

function repeatOwedReads(store: ReadingStore, connectivity: Connectivity, timers?: Timers): () => void {
  const owes = () => store.getState().owesRead();
  let stopRepeating: (() => void) | null = null;
  let runningRepeats = 0;
  let owedAtLastChange = false;

  const startRepeating = () => {
    stopRepeating?.();
    const readAgain = async () => {
      runningRepeats++;
      try {
        await store.getState().backOnline();
      } finally {
        runningRepeats--;
      }
      if (!owes() && stopRepeating === stopThis) stopRepeating = null;
      return owes();
    };
    const stopThis = readAgainOnlineWhileOwed(connectivity, readAgain, timers);
    stopRepeating = stopThis;
  };

  // When a store begins to owe a read, it is repeated after the shortest interval. Other changes of the store do not
  // restart the intervals.
  const unsubscribe = store.subscribe(() => {
    const owedBefore = owedAtLastChange;
    owedAtLastChange = owes();
    if (owedAtLastChange && runningRepeats === 0 && !(stopRepeating && owedBefore)) startRepeating();
  });

  // A read that was already owed at the start is only repeated when the connection returns.
  const startWhenOffline = (online: boolean) => {
    if (!online && owes() && !stopRepeating) startRepeating();
  };
  const stopWaiting = owes() ? connectivity.subscribe(startWhenOffline) : null;
  startWhenOffline(connectivity.isOnline());

  return () => {
    unsubscribe();
    stopWaiting?.();
    stopRepeating?.();
  };
}
