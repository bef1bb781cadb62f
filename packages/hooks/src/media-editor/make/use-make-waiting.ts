import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createGeneratingProgress, type MakePace } from './generating-progress';
import { createLoadingWords } from './loading-words';

export interface MakeWaiting {
  /** The figure of the bar, from 0 to 100. */
  progress: number;
  word: string;
}

/**
 * The bar and the waiting words of a card, which run while it `isMaking`. They begin anew when the card is drawn anew,
 * such as after a change of the tab.
 */
export function useMakeWaiting(
  pace: MakePace,
  words: readonly [string, ...string[]],
  isMaking: boolean,
): MakeWaiting {
  const [bar] = useState(() => createGeneratingProgress(pace));
  const [lines] = useState(() => createLoadingWords(words));
  // Before the browser paints, or the full bar of the last make would flash up.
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
