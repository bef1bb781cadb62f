import type { StoreApi } from 'zustand/vanilla';
import type { RailLayout } from '../rail/rail-layout';
import type { RailInset } from './services';

export function railInsetOf(
  layout: Pick<StoreApi<Pick<RailLayout, 'contentInset'>>, 'getState' | 'subscribe'>,
): RailInset {
  return {
    get: () => layout.getState().contentInset,
    subscribe: (listener) =>
      layout.subscribe(({ contentInset }, before) => {
        if (contentInset !== before.contentInset) listener(contentInset);
      }),
  };
}
