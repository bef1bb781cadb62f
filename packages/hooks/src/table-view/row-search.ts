import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowSearchState {
  /** The text in the search input. */
  term: string;
  typed(words: string): void;
  /** Clears the text without reading the rows. */
  clear(): void;
  /** The words for a request: those at the last pause in the typing. */
  forRead(): string;
}

export type RowSearch = StoreApi<RowSearchState>;

/** The search in the rows of a page. `read` is called after a pause in the typing, if the words have changed. */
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
