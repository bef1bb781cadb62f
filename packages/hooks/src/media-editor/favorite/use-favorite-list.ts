import { useStore } from 'zustand';
import type { FavoriteState, FavoriteStore } from './favorite-store';

/** One value of the 蒐藏庫 list. */
export const useFavoriteList = <Value>(
  store: FavoriteStore,
  selector: (state: FavoriteState) => Value,
): Value => useStore(store, selector);
