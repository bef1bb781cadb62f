import { createThemeStore } from './theme-store';

/** The only theme store of the page. */
export const themeStore = createThemeStore({
  storage: () => localStorage,
  matchMedia: (query) => matchMedia(query),
  addStorageListener: (listener) => addEventListener('storage', listener),
  root: () => document.documentElement,
});
