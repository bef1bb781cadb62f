import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

interface PickSearchState<Option> {
  /** The words in the box. */
  query: string;
  /** The options found, less those that are picked already. */
  results: readonly Option[];
  open: boolean;
  /** The newest search failed, so nobody knows what it would have found. */
  hasFailed: boolean;
}

/** What a box tells its search. Each is asked at the moment of use. */
export interface PickSearchEnvironment<Option> {
  /** The words come trimmed, and are empty for an empty box, which lists what there is to pick. */
  search(words: string): Promise<readonly Option[]>;
  ready(): boolean;
  pickedIds(): readonly string[];
  holdsFocus(): boolean;
  waitMs?: number;
}

export interface PickSearch<Option> extends StoreApi<PickSearchState<Option>> {
  /** Searches once the typing has paused. */
  type(query: string): void;
  /** The focus came into the box: lists its options, unless words are typed. */
  listNow(): void;
  close(): void;
  picked(): void;
  /** Another try, after a search that failed. */
  searchAgain(): void;
  /** For a list that stays open after a pick. */
  pickedAndListAgain(id: string): void;
  dispose(): void;
}

/** The search behind a box that picks people or rows. */
export function createPickSearch<Option extends { id: string }>(
  environment: PickSearchEnvironment<Option>,
  timers?: Pick<Timers, 'after'>,
): PickSearch<Option> {
  const store = createStore<PickSearchState<Option>>(() => ({
    query: '',
    results: [],
    open: false,
    hasFailed: false,
  }));
  const searches = createLatestGate();
  const pause = createTypingPause(() => void search(), { waitMs: environment.waitMs, timers });

  async function search({ keepsListOnFailure = false } = {}): Promise<void> {
    const isNewest = searches.begin();
    if (!environment.ready()) return store.setState({ results: [], open: false });

    const found = await environment.search(store.getState().query.trim()).catch(() => null);
    // A list that opened now would cover the page of a person who has gone on.
    if (!isNewest() || !environment.holdsFocus()) return;
    if (found === null && keepsListOnFailure) return;
    store.setState({
      results: withoutPickedIds(found ?? [], environment.pickedIds()),
      open: true,
      hasFailed: found === null,
    });
  }

  const searchAtOnce = (options?: Parameters<typeof search>[0]) => {
    pause.stop();
    void search(options);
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
      store.setState({ query });
      pause.typed(query);
    },
    listNow() {
      const state = store.getState();
      if (state.query.trim() === '' && !pickListShown(state)) searchAtOnce();
    },
    close,
    picked() {
      store.setState({ query: '', results: [] });
      close();
    },
    pickedAndListAgain(id) {
      store.setState({ query: '', results: withoutPickedIds(store.getState().results, [id]) });
      searchAtOnce({ keepsListOnFailure: true });
    },
    searchAgain: () => searchAtOnce(),
    dispose: pause.stop,
  };
}

/** An empty box with nothing to pick shows no list; typed words that find nothing do, and so does a failure. */
export const pickListShown = ({ open, results, query, hasFailed }: PickSearchState<unknown>): boolean =>
  open && (hasFailed || results.length > 0 || query.trim() !== '');

const withoutPickedIds = <Option extends { id: string }>(
  options: readonly Option[],
  pickedIds: readonly string[],
): Option[] => options.filter(({ id }) => !pickedIds.includes(id));
