import type { AddressRow } from '@velmora/core/table-view/address-ports';
import type { StoreApi } from 'zustand/vanilla';

/** Connects the open row of a page with its address. `openedOf` returns the id that the address shows. */
export const addressRowOf = <State>(
  store: Pick<StoreApi<State>, 'getState' | 'subscribe'>,
  openedOf: (state: State) => string | null,
  steps: Pick<AddressRow, 'open' | 'close' | 'putAway'>,
): AddressRow => ({
  ...steps,
  opened: () => openedOf(store.getState()),
  subscribe: (listener) =>
    store.subscribe((state, before) => {
      if (openedOf(state) !== openedOf(before)) listener(openedOf(state));
    }),
});
