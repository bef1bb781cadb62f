import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** How long each line stands. */
export const WORD_MS = 4000;

export interface LoadingWords {
  word: string;
  start(): void;
  /** The last line stays on the screen. */
  stop(): void;
}

/** The lines that a card shows in turn while it makes something. */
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
