import { errorMessage } from '@velmora/core/http/failure-lines';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { failedRead, READING, loadedRead, type Read } from '@velmora/core/async/read';
import { logError } from '@velmora/core/http/log-error';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';

export const SEARCH_DELAY_MS = 300;

/** The state of a list that is filtered by the site with the text of a search input. */
export interface TypedSearchState<Found> {
  /** The last result. It is kept during the next read. */
  found: Read<Found>;
  /** True from the moment of typing until the result was read. */
  loading: boolean;
  /** The text in the search input, exactly as it was typed. */
  query: string;
  /** Searches after a pause in the typing. */
  setQuery: (words: string) => void;
  /** Cancels a search that is waiting for the pause. A running one is still finished. */
  dispose: () => void;
}

export interface TypedSearchParts<Found> {
  read: (words: string) => Promise<Found>;
  set: (changes: Partial<TypedSearchState<Found>>) => void;
  /** The error message if the site does not give one. */
  failedWords: string;
  timers?: Pick<Timers, 'after'>;
}

/** A result for an earlier text is not shown, so once `loading` is false, the list fits the text in the input. */
export function createTypedSearch<Found>({ read, set, failedWords, timers }: TypedSearchParts<Found>) {
  const reads = createLatestGate();
  const pause = createTypingPause((words: string) => void search(words), { waitMs: SEARCH_DELAY_MS, timers });

  async function search(words: string): Promise<void> {
    const isNewest = reads.begin();
    set({ loading: true });
    const found = await read(words).then(loadedRead, (error: unknown) => {
      logError('A search failed:', error);
      return failedRead(errorMessage(error, failedWords), () => void search(words));
    });
    if (isNewest()) set({ found, loading: false });
  }

  const state: TypedSearchState<Found> = {
    found: READING,
    loading: false,
    query: '',
    setQuery(query) {
      // The result of a running search does not fit the new text.
      reads.begin();
      set({ query, loading: true });
      pause.typed(query);
    },
    dispose: pause.stop,
  };
  return { state, search };
}
