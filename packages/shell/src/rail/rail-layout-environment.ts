import type { RailEnvironment } from './rail-layout';

/** Only accesses the page when a function is called. */
export const browserRailEnvironment: RailEnvironment = {
  storage: () => window.localStorage,
  matchMedia(query) {
    // Without media queries, the rail behaves as on a phone.
    if (typeof window.matchMedia !== 'function') return { matches: false, addEventListener() {} };
    return window.matchMedia(query);
  },
};
