/*
 * Narrows the rail's layout store to its width: `get` reads the current value, and listeners hear
 * nothing when other layout fields change.
 */
import type { StoreApi } from 'zustand/vanilla';
import type { RailLayoutState } from '../rail/rail-layout';
import type { RailInset } from './services';

export function railInsetOf(layout: StoreApi<RailLayoutState>): RailInset {
  return {
    get: () => layout.getState().contentInset,
    subscribe: (listener) =>
      layout.subscribe(({ contentInset }, before) => {
        if (contentInset !== before.contentInset) listener(contentInset);
      }),
  };
}
