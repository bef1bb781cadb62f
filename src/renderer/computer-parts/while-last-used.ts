import { followLastUsedWindow, type LastUsedFollower } from './follow-last-used-window';

export interface LastUsedWork extends Omit<LastUsedFollower, 'follow'> {
  /** Starts the work, and returns the function that stops it. */
  start(): () => void;
}

/** Does a work for as long as this window is the Last-used Window. Returns the function that ends it for good. */
export function whileLastUsed({ start, ...follower }: LastUsedWork): () => void {
  let stopWork: (() => void) | null = null;
  function follow(isLastUsed: boolean): void {
    if (isLastUsed) stopWork ??= start();
    else {
      stopWork?.();
      stopWork = null;
    }
  }
  const stopFollowing = followLastUsedWindow({ ...follower, follow });
  return () => {
    stopFollowing();
    follow(false);
  };
}
