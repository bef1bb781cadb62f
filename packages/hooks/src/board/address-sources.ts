import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import type { PageLists } from '../table-view/page-lists';
import type { BoardPick } from './board-stores';
import type { BoardRowBox } from './row-box/board-row-box';

/** The picked views, for the board's address. */
export const boardAddressPickOf = (
  pick: BoardPick,
  { lists, ensureLoaded }: PageLists,
  isOnline: () => boolean,
): AddressPick => ({
  pickedIds: () => pick.getState().activeViewIds,
  choose: (id) => pick.getState().setViewFilter(id),
  tick: (ids) => pick.getState().tickViews(ids),
  lists,
  ensureLoaded,
  listIsPartial: () => !isOnline(),
  subscribe: (listener) =>
    pick.subscribe(({ activeViewIds }, before) => {
      if (activeViewIds !== before.activeViewIds) listener(activeViewIds);
    }),
});

/** The row that the board has open, for its address. */
export const addressRowOf = ({ store, openRowFromLink, closeRow }: BoardRowBox): AddressRow => ({
  opened: () => store.getState().openRowId,
  open: openRowFromLink,
  close: closeRow,
  subscribe: (listener) =>
    store.subscribe(({ openRowId }, before) => {
      if (openRowId !== before.openRowId) listener(openRowId);
    }),
});
