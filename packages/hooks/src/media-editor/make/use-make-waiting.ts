import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGeneratingProgress, type MakePace } from './generating-progress';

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

/** How long each line is shown. */
const WORD_MS = 4000;

export interface LoadingWords {
  word: string;
  start(): void;
  /** Stops changing the lines. The last one stays visible. */
  stop(): void;
}

/** The lines that a card shows one after another while it generates something. */
export function createLoadingWords(
  words: readonly [string, ...string[]],
  timers: Pick<Timers, 'every'> = systemTimers,
): StoreApi<LoadingWords> {
  let endTurns = () => {};
  return createStore<LoadingWords>()((set) => ({
    word: words[0],
    start() {
      endTurns();
      let at = 0;
      set({ word: words[0] });
      endTurns = timers.every(WORD_MS, () => {
        at = (at + 1) % words.length;
        set({ word: words[at] });
      });
    },
    stop: () => endTurns(),
  }));
}
