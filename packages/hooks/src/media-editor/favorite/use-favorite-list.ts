import { useStore } from 'zustand';
import type { FavoriteState, FavoriteStore } from './favorite-store';

/** Selects a value from the store of the 蒐藏庫 tab. */
export const useFavoriteList = <Value>(
  store: FavoriteStore,
  selector: (state: FavoriteState) => Value,
): Value => useStore(store, selector);
