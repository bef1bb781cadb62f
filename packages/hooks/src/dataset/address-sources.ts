import type { AddressPick, AddressRow, RowOpening } from '@velmora/core/table-view/address-ports';
import type { StoreApi } from 'zustand/vanilla';

export interface PickedViewState {
  id: string | null;
  /** Counts the person's own picks, also of the view that is shown already. */
  selects: number;
}

interface PickedView {
  store: Pick<StoreApi<PickedViewState>, 'getState' | 'subscribe'>;
  /** Shows a view without counting a pick. */
  show(viewId: string | null): unknown;
}

interface DatasetLists {
  lists(viewId: string): boolean;
  ensureLoaded(): Promise<unknown>;
}

/** The view that the 資料集 shows, for its page address. The address hears of the person's picks, never of its own. */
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

export const idsOf = (viewId: string | null): string[] => (viewId === null ? [] : [viewId]);

export interface OpenedRowState {
  /** Null for a new row that the site does not hold yet. */
  openRowId: string | null;
  /** The row was made in another table than the one on screen. */
  bornAway: boolean;
}

interface RowBox {
  store: Pick<StoreApi<OpenedRowState>, 'getState' | 'subscribe'>;
  openFromLink(rowId: string, viewId: string | null): Promise<RowOpening> | RowOpening;
  close: { quietly(): void; asPageLeaves(): void };
}

/** The row that the 資料集 has open, for its page address. */
export const datasetAddressRowOf = ({ store, openFromLink, close }: RowBox): AddressRow => ({
  opened: () => openedOf(store.getState()),
  open: openFromLink,
  close: close.quietly,
  putAway: close.asPageLeaves,
  subscribe: (listener) =>
    store.subscribe((state, before) => {
      if (openedOf(state) !== openedOf(before)) listener(openedOf(state));
    }),
});

/** The row that the address names. */
export const openedOf = ({ openRowId, bornAway }: OpenedRowState): string | null =>
  bornAway ? null : openRowId;
