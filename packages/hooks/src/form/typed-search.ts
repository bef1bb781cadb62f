import { errorMessage } from '@velmora/core/http/failure-lines';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { failedRead, READING, there, type Read } from '@velmora/core/async/read';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';

export const SEARCH_DELAY_MS = 300;

/** The state of a list that the site narrows by the words of a search box. */
export interface TypedSearchState<Found> {
  /** What the newest read has found. It stays while the next one runs. */
  found: Read<Found>;
  /** True from the typing until the read of these words has landed. */
  loading: boolean;
  /** The words in the box, exactly as typed. */
  query: string;
  /** Reads once the typing has paused. */
  setQuery: (words: string) => void;
  /** Drops a read that still waits for the pause. One that was sent still lands. */
  dispose: () => void;
}

export interface TypedSearchParts<Found> {
  read: (words: string) => Promise<Found>;
  set: (changes: Partial<TypedSearchState<Found>>) => void;
  /** What a failed read says, unless the site gives words. */
  failedWords: string;
  timers?: Pick<Timers, 'after'>;
}

/** Only the newest read is listed, so the list never answers words that have left the box. */
export function createTypedSearch<Found>({ read, set, failedWords, timers }: TypedSearchParts<Found>) {
  const reads = createLatestGate();
  const pause = createTypingPause((words: string) => void search(words), { waitMs: SEARCH_DELAY_MS, timers });

  async function search(words: string): Promise<void> {
    const isNewest = reads.begin();
    set({ loading: true });
    const found = await read(words).then(there, (error: unknown) => {
      console.error('A search failed:', error);
      return failedRead(errorMessage(error, failedWords), () => void search(words));
    });
    if (isNewest()) set({ found, loading: false });
  }

  const state: TypedSearchState<Found> = {
    found: READING,
    loading: false,
    query: '',
    setQuery(query) {
      set({ query, loading: true });
      pause.typed(query);
    },
    dispose: pause.stop,
  };
  return { state, search };
}
