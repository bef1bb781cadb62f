import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

interface PickSearchState<Option> {
  /** The text in the search input. */
  query: string;
  /** The options that were found, without those that are already selected. */
  results: readonly Option[];
  open: boolean;
  /** Whether the newest search has failed, so that it is unknown what it would have found. */
  hasFailed: boolean;
}

/** What the search needs from its input. The functions are called when they are needed. */
export interface PickSearchParts<Option> {
  /** `words` is trimmed. If it is empty, all options are returned. */
  search(words: string): Promise<readonly Option[]>;
  ready(): boolean;
  pickedIds(): readonly string[];
  holdsFocus(): boolean;
  waitMs?: number;
}

export interface PickSearch<Option> extends StoreApi<PickSearchState<Option>> {
  /** Searches after a pause in the typing. */
  type(query: string): void;
  /** Called when the input gets the focus. Shows its options, unless something is typed. */
  listNow(): void;
  close(): void;
  /** Clears the input and closes the list, because an option was chosen or the person has left the input. */
  clear(): void;
  /** Repeats a search that has failed. */
  searchAgain(): void;
  dispose(): void;
}

/** The search of an input for choosing people or rows. */
export function createPickSearch<Option extends { id: string }>(
  parts: PickSearchParts<Option>,
  timers?: Pick<Timers, 'after'>,
): PickSearch<Option> {
  const store = createStore<PickSearchState<Option>>(() => ({
    query: '',
    results: [],
    open: false,
    hasFailed: false,
  }));
  const searches = createLatestGate();
  const pause = createTypingPause(() => void search(), { waitMs: parts.waitMs, timers });

  async function search(): Promise<void> {
    const isNewest = searches.begin();
    if (!parts.ready()) return store.setState({ results: [], open: false });

    const found = await parts.search(store.getState().query.trim()).catch(() => null);
    // If the person has moved on, the list must not open over the page.
    if (!isNewest() || !parts.holdsFocus()) return;
    store.setState({
      results: withoutPickedIds(found ?? [], parts.pickedIds()),
      open: true,
      hasFailed: found === null,
    });
  }

  const searchAtOnce = () => {
    pause.stop();
    void search();
  };

  const close = () => {
    searches.begin();
    pause.stop();
    store.setState({ open: false });
  };

  return {
    ...store,
    type(query) {
      searches.begin();
      // If nothing was found for the earlier text, there may still be results for this one.
      const { open, results } = store.getState();
      store.setState({ query, open: open && results.length > 0 });
      pause.typed(query);
    },
    listNow() {
      const state = store.getState();
      if (state.query.trim() === '' && !pickListShown(state)) searchAtOnce();
    },
    close,
    clear() {
      store.setState({ query: '', results: [] });
      close();
    },
    searchAgain: searchAtOnce,
    dispose: pause.stop,
  };
}

/**
 * An empty input without options shows no list. If text was typed and nothing was found, or if the search has failed,
 * the list says so.
 */
export const pickListShown = ({ open, results, query, hasFailed }: PickSearchState<unknown>): boolean =>
  open && (hasFailed || results.length > 0 || query.trim() !== '');

const withoutPickedIds = <Option extends { id: string }>(
  options: readonly Option[],
  pickedIds: readonly string[],
): Option[] => options.filter(({ id }) => !pickedIds.includes(id));
