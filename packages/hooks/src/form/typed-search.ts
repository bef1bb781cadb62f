import { createLatestGate } from '@velmora/core/latest-gate';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';

export const SEARCH_DELAY_MS = 300;

/** The state of a list that the site narrows by the words of a search box. */
export interface TypedSearchState {
  /** True until the newest read has landed. */
  loading: boolean;
  /** The words in the box, exactly as typed. */
  query: string;
  /** Reads once the typing has paused. */
  setQuery: (words: string) => void;
  /** Drops a read that still waits for the pause. One that was sent still lands. */
  dispose: () => void;
}

export interface TypedSearchParts<Found> {
  /** Must not reject. */
  read: (words: string) => Promise<Found>;
  set: (changes: Partial<Found> | Partial<TypedSearchState>) => void;
  timers?: Pick<Timers, 'after'>;
}

/** Only the newest read is listed, so the list never answers words that have left the box. */
export function createTypedSearch<Found>({ read, set, timers }: TypedSearchParts<Found>) {
  const reads = createLatestGate();
  const pause = createTypingPause((words: string) => void search(words), { waitMs: SEARCH_DELAY_MS, timers });

  async function search(words: string): Promise<void> {
    const isNewest = reads.begin();
    set({ loading: true });
    const found = await read(words);
    if (isNewest()) set({ ...found, loading: false });
  }

  const state: TypedSearchState = {
    loading: false,
    query: '',
    setQuery(query) {
      set({ query });
      pause.typed(query);
    },
    dispose: pause.stop,
  };
  return { state, search };
}
