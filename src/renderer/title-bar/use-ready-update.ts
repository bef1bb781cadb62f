import { useEffect, useState } from 'react';
import type { ReadyUpdate } from '../../shared/ready-update';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** The new build that is ready to take the program's place, or null. */
export function useReadyUpdate(
  updates: Pick<VelmoraDesktop['updates'], 'readyUpdate' | 'onReady'> | undefined,
): ReadyUpdate | null {
  const [ready, setReady] = useState<ReadyUpdate | null>(null);
  useEffect(() => {
    if (!updates) return;
    let isDrawn = true;
    // Heard before it is asked for: none that gets ready in between is missed.
    const stopHearing = updates.onReady(setReady);
    void updates.readyUpdate().then((update) => {
      if (isDrawn && update) setReady(update);
    });
    return () => {
      isDrawn = false;
      stopHearing();
    };
  }, [updates]);
  return ready;
}
