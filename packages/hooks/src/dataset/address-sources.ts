import type { AddressPick } from '@velmora/core/table-view/address-ports';
import type { StoreApi } from 'zustand/vanilla';

export interface PickedViewState {
  id: string | null;
  /** How often the person has selected a view, even if it was already shown. */
  selects: number;
}

interface PickedView {
  store: Pick<StoreApi<PickedViewState>, 'getState' | 'subscribe'>;
  /** Shows a view that the person has not selected. */
  show(viewId: string | null): unknown;
}

interface DatasetLists {
  lists(viewId: string): boolean;
  ensureLoaded(): Promise<unknown>;
}

/**
 * Connects the shown view of the 資料集 with the address of the page. The address is only told about selections by the
 * person.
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
