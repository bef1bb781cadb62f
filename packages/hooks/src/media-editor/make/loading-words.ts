import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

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
