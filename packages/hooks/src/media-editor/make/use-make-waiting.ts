import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { MakeWatch } from '../image-workspace/image-card-make';
import { createGeneratingProgress, type MakePace } from './generating-progress';
import { createLoadingWords } from './loading-words';

export interface MakeWaiting {
  /** The figure of the bar, from 0 to 100. */
  progress: number;
  word: string;
  /** Starts and stops both. */
  watch: MakeWatch;
}

/**
 * The bar and the waiting words of a card. They begin anew when the card is drawn anew, such as after a change of the
 * tab: `isMaking` tells whether its make still runs then.
 */
export function useMakeWaiting(
  pace: MakePace,
  words: readonly [string, ...string[]],
  isMaking: boolean,
): MakeWaiting {
  const [bar] = useState(() => createGeneratingProgress(pace));
  const [lines] = useState(() => createLoadingWords(words));
  useEffect(
    () => () => {
      bar.getState().dispose();
      lines.getState().dispose();
    },
    [bar, lines],
  );
  const watch = useMemo<MakeWatch>(
    () => ({
      started() {
        bar.getState().start();
        lines.getState().start();
      },
      ended() {
        bar.getState().stop();
        lines.getState().stop();
      },
    }),
    [bar, lines],
  );
  // A make that began in an earlier drawing tells this one neither its start nor its end.
  useEffect(() => {
    if (!isMaking) return;
    watch.started();
    return watch.ended;
  }, [isMaking, watch]);
  return {
    progress: useStore(bar, ({ progress }) => progress),
    word: useStore(lines, ({ word }) => word),
    watch,
  };
}
