import type { ReadyUpdate } from '../../shared/ready-update';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

export type ReadyUpdateSource = Pick<VelmoraDesktop['updates'], 'readyUpdate' | 'onReady'>;

/** Tells the new build that is ready to take the program's place, now or once it is, and null when it is withdrawn. Returns the unsubscribe. */
export function followReadyUpdate(
  updates: ReadyUpdateSource,
  listener: (update: ReadyUpdate | null) => void,
): () => void {
  let ended = false;
  // Heard before it is asked for, so that none between the two is missed.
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
