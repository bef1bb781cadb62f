import type { AddressPick } from '@velmora/core/table-view/address-ports';
import type { StoreApi } from 'zustand/vanilla';

export interface PickedViewState {
  id: string | null;
  /** How often `select` was called, even for the shown view. */
  selects: number;
}

interface PickedView {
  store: Pick<StoreApi<PickedViewState>, 'getState' | 'subscribe'>;
  /** Shows a view without changing the address. */
  show(viewId: string | null): unknown;
}

interface DatasetLists {
  lists(viewId: string): boolean;
  ensureLoaded(): Promise<unknown>;
}

/**
 * Connects the shown view of the 資料集 with the address of the page. `select` changes the address, and `show` does not.
 */
export const datasetAddressPickOf = (
  { store, show }: PickedView,
  { lists, ensureLoaded }: DatasetLists,
): AddressPick => ({
  pickedIds: () => idsOf(store.getState().id),
  choose: (id) => void show(id),
  lists,
  ensureLoaded,
  subscribe: (listener) =>
    store.subscribe(({ id, selects }, before) => {
      if (selects !== before.selects) listener(idsOf(id));
    }),
});

const idsOf = (viewId: string | null): string[] => (viewId === null ? [] : [viewId]);
