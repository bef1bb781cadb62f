import { useEffect, useState } from 'react';
import type { ReadyUpdate } from '../../shared/ready-update';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

export type ReadyUpdateSource = Pick<VelmoraDesktop['updates'], 'readyUpdate' | 'onReady'>;

/**
 * Calls the listener with the new build that is ready to be installed, now or later, and with null when it is
 * withdrawn. Returns the function that unsubscribes it.
 */
export function followReadyUpdate(
  updates: ReadyUpdateSource,
  listener: (update: ReadyUpdate | null) => void,
): () => void {
  let ended = false;
  // Subscribed before the current state is read, so that no change between the two is missed.
  const stop = updates.onReady(listener);
  updates.readyUpdate().then(
    (update) => {
      if (update && !ended) listener(update);
    },
    (error: unknown) => console.warn('[updates] the ready update could not be read:', error),
  );
  return () => {
    ended = true;
    stop();
  };
}

/** Returns the new build that is ready to be installed, or null. */
export function useReadyUpdate(updates: ReadyUpdateSource | undefined): ReadyUpdate | null {
  const [readyUpdate, setReadyUpdate] = useState<ReadyUpdate | null>(null);
  useEffect(() => updates && followReadyUpdate(updates, setReadyUpdate), [updates]);
  return readyUpdate;
}
