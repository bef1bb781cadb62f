import { useStore } from 'zustand';
import type { ThemeState, ThemeStore } from './theme-store';

/** Selects a value from the theme store. */
export const useThemeState = <Value>(store: ThemeStore, selector: (state: ThemeState) => Value): Value =>
  useStore(store, selector);
