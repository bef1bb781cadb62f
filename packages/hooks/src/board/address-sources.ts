import type { AddressRow } from '@velmora/core/table-view/address-ports';
import type { BoardRowBox } from './row-box/board-row-box';

/** Connects the open row of the board with the address of the page. */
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
