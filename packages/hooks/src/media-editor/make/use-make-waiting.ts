import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createGeneratingProgress, type MakePace } from './generating-progress';
import { createLoadingWords } from './loading-words';

export interface MakeWaiting {
  /** The progress in percent. */
  progress: number;
  word: string;
}

/**
 * The progress bar and the changing lines of a card. They run while `isMaking` is true, and start again when the card
 * is mounted again, for example after changing the tab.
 */
export function useMakeWaiting(
  pace: MakePace,
  words: readonly [string, ...string[]],
  isMaking: boolean,
): MakeWaiting {
  const [bar] = useState(() => createGeneratingProgress(pace));
  const [lines] = useState(() => createLoadingWords(words));
  // A layout effect, because otherwise the full bar of the previous request would be visible for a moment.
  useLayoutEffect(() => {
    if (!isMaking) return;
    bar.getState().start();
    lines.getState().start();
    return () => {
      bar.getState().stop();
      lines.getState().stop();
    };
  }, [isMaking, bar, lines]);
  return {
    progress: useStore(bar, ({ progress }) => progress),
    word: useStore(lines, ({ word }) => word),
  };
}
