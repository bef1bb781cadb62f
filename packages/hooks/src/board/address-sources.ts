import type { AddressRow } from '@velmora/core/table-view/address-ports';
import type { BoardRowBox } from './row-box/board-row-box';

/** The row that the board has open, for its address. */
export const addressRowOf = ({ store, openRowFromLink, closeRow, putAway }: BoardRowBox): AddressRow => ({
  opened: () => store.getState().openRowId,
  open: openRowFromLink,
  close: closeRow,
  putAway,
  subscribe: (listener) =>
    store.subscribe(({ openRowId }, before) => {
      if (openRowId !== before.openRowId) listener(openRowId);
    }),
});
