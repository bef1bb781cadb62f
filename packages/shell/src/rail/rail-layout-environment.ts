import type { RailEnvironment } from './rail-layout';

/** Touches the page only when a member is called. */
export const browserRailEnvironment: RailEnvironment = {
  storage: () => window.localStorage,
  matchMedia(query) {
    // Without media queries the rail reads as a phone's.
    if (typeof window.matchMedia !== 'function') return { matches: false, addEventListener() {} };
    return window.matchMedia(query);
  },
};
