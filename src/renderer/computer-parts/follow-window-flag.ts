import type { VelmoraDesktop } from '../../shared/velmora-desktop';

export interface LastUsedFollower {
  programWindows: Pick<VelmoraDesktop['programWindows'], 'isLastUsed' | 'onLastUsedChange'>;
  /** Told whether this window is the one that the person used last: once it is known, and at each change. */
  follow(isLastUsed: boolean): void;
  /** The first ask failed; changes are still heard. */
  onFailure?(error: unknown): void;
}

/** For what must happen once for the computer, however many windows are open. The answer stops it. */
export function followLastUsedWindow(follower: LastUsedFollower): () => void {
  const { programWindows, follow, onFailure = () => {} } = follower;
  let heard = false;
  const stop = programWindows.onLastUsedChange((isLastUsed) => {
    heard = true;
    follow(isLastUsed);
  });
  programWindows.isLastUsed().then((isLastUsed) => {
    // A change is newer than the answer, even when it is heard first.
    if (!heard) follow(isLastUsed);
  }, onFailure);

  return () => {
    heard = true;
    stop();
  };
}
