import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface FavoriteState {
  /** In the order of the site. */
  favorites: readonly Favorite[];
  isLoading: boolean;
  /** Whether the first read has ended, successfully or not. */
  hasLoaded: boolean;
  /** Whether the last read failed. */
  hasFailed: boolean;
  /** Whether the numbers of assets in the favourites include other files than pictures and clips. */
  readonly withFiles: boolean;

  /** The returned function tells whether this read is still the newest one. */
  beginRead(): () => boolean;
  setFavorites(favorites: readonly Favorite[]): void;
  endRead(outcome?: 'failed'): void;
  append(favorite: Favorite): void;
  replace(favorite: Favorite): void;
  drop(id: string): void;
}

export type FavoriteStore = StoreApi<FavoriteState>;

export interface FavoriteStoreParts {
  /** Called with the number of favourites whenever it changes. */
  setCount(count: number): void;
  withFiles: boolean;
}

/** Creates the store of the 蒐藏庫 tab. */
export function createFavoriteStore({ setCount, withFiles }: FavoriteStoreParts): FavoriteStore {
  const reads = createLatestGate();
  const store = createStore<FavoriteState>()((set, get) => ({
    favorites: [],
    isLoading: false,
    hasLoaded: false,
    hasFailed: false,
    withFiles,

    beginRead() {
      set({ isLoading: true });
      return reads.begin();
    },
    setFavorites: (favorites) => set({ favorites }),
    endRead: (outcome) => set({ isLoading: false, hasLoaded: true, hasFailed: outcome === 'failed' }),
    // A read may have returned the new favourite before the response of its creation came.
    append: (favorite) =>
      set({ favorites: [...get().favorites.filter(({ id }) => id !== favorite.id), favorite] }),
    replace: (favorite) =>
      set({ favorites: get().favorites.map((each) => (each.id === favorite.id ? favorite : each)) }),
    drop: (id) => set({ favorites: get().favorites.filter((each) => each.id !== id) }),
  }));

  store.subscribe(({ favorites }, before) => {
    if (favorites !== before.favorites) setCount(favorites.length);
  });
  return store;
}
