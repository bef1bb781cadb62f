import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { followWindowFlag, type WindowFlag } from './follow-window-flag';

export interface LastUsedWork extends Pick<WindowFlag, 'onFailure'> {
  programWindows: Pick<VelmoraDesktop['programWindows'], 'isLastUsed' | 'onLastUsedChange'>;
  /** Starts the work, and returns the function that stops it. */
  start(): () => void;
}

/** Runs some work while this window is the Last-used Window. Returns the function that ends it permanently. */
export function whileLastUsed({ start, programWindows, onFailure }: LastUsedWork): () => void {
  let stopWork: (() => void) | null = null;
  function follow(isLastUsed: boolean): void {
    if (isLastUsed) stopWork ??= start();
    else {
      stopWork?.();
      stopWork = null;
    }
  }
  const stopFollowing = followWindowFlag({
    ask: () => programWindows.isLastUsed(),
    onChange: (listener) => programWindows.onLastUsedChange(listener),
    follow,
    onFailure,
  });
  return () => {
    stopFollowing();
    follow(false);
  };
}
