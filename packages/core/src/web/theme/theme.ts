import { createThemeStore } from './theme-store';

/** The page's one theme. */
export const themeStore = createThemeStore({
  storage: () => localStorage,
  matchMedia: (query) => matchMedia(query),
  addStorageListener: (listener) => addEventListener('storage', listener),
  root: () => document.documentElement,
});
