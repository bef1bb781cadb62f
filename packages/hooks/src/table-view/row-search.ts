import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowSearchState {
  /** The words in the box. */
  term: string;
  typed(words: string): void;
  /** Empties the words without a read. */
  clear(): void;
  /** What a read of the rows sends: the words as they were when the typing last paused. */
  forRead(): string;
}

export type RowSearch = StoreApi<RowSearchState>;

/** The search in a page's rows. `read` reads them from the start, once the typing pauses on other words. */
export function createRowSearch({
  read,
  timers,
}: {
  read(): unknown;
  timers?: Pick<Timers, 'after'>;
}): RowSearch {
  let searched = '';
  const pause = createTypingPause<string>(
    (words) => {
      if (words.trim() === searched) return;
      searched = words.trim();
      void read();
    },
    { timers },
  );

  return createStore<RowSearchState>((set) => ({
    term: '',
    typed(words) {
      set({ term: words });
      pause.typed(words);
    },
    clear() {
      pause.stop();
      searched = '';
      set({ term: '' });
    },
    forRead: () => searched,
  }));
}

export const useSearchTerm = (search: RowSearch): string => useStore(search, ({ term }) => term);
