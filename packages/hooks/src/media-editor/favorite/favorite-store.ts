import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The name that a create was sent with, and the key that tells the site a repeated one. */
export interface FavoriteCreate {
  name: string;
  clientKey: string;
}

export interface FavoriteState {
  /** In the site's order. */
  favorites: readonly Favorite[];
  isLoading: boolean;
  /** Set once the first read has ended, well or not. */
  hasLoaded: boolean;
  /** The last read ended without a list. */
  hasFailed: boolean;
  /** The counts of the favourites include their file assets. */
  readonly withFiles: boolean;
  /** A create whose response was lost. The same name again is the same favourite. */
  lostCreate: FavoriteCreate | null;

  /** Returns whether the read is still the newest one. */
  beginRead(): () => boolean;
  take(favorites: readonly Favorite[]): void;
  endRead(outcome?: 'failed'): void;
  append(favorite: Favorite): void;
  replace(favorite: Favorite): void;
  drop(id: string): void;
  holdLostCreate(create: FavoriteCreate | null): void;
}

export type FavoriteStore = StoreApi<FavoriteState>;

export interface FavoriteStoreParts {
  /** Told the number of favourites at each change of them. */
  setCount(count: number): void;
  withFiles: boolean;
}

/** The list of the 蒐藏庫 tab. */
export function createFavoriteStore({ setCount, withFiles }: FavoriteStoreParts): FavoriteStore {
  const reads = createLatestGate();
  const store = createStore<FavoriteState>()((set, get) => ({
    favorites: [],
    isLoading: false,
    hasLoaded: false,
    hasFailed: false,
    withFiles,
    lostCreate: null,

    beginRead() {
      set({ isLoading: true });
      return reads.begin();
    },
    take: (favorites) => set({ favorites }),
    endRead: (outcome) => set({ isLoading: false, hasLoaded: true, hasFailed: outcome === 'failed' }),
    // A read may have listed a new favourite before the response of its create came.
    append: (favorite) =>
      set({ favorites: [...get().favorites.filter(({ id }) => id !== favorite.id), favorite] }),
    replace: (favorite) =>
      set({ favorites: get().favorites.map((each) => (each.id === favorite.id ? favorite : each)) }),
    drop: (id) => set({ favorites: get().favorites.filter((each) => each.id !== id) }),
    holdLostCreate: (create) => set({ lostCreate: create }),
  }));

  store.subscribe(({ favorites }, before) => {
    if (favorites !== before.favorites) setCount(favorites.length);
  });
  return store;
}
