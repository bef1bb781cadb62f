/*
 * Connects the general request for a new row to the stores of the board. Its functions read the
 * stores when they are called, so a waiting request sees the current state.
 */
import { newRowRequestRefusal } from '@velmora/core/board/board-frame-state';
import type { StoreApi } from 'zustand/vanilla';
import { createNewRowRequest, type NewRowRequestState } from '../../table-view/new-row-request';
import type { BoardStores } from '../board-stores';

/** Handles 新增看板資料 in the menu of the program. `settle` must be called when the address or a dialog changes. */
export const createBoardNewRowRequest = (
  { lists, rowBox, newRow, newRowPlaces, rowState, cards, isBoxOpen }: BoardStores,
  { settling, warn }: { settling(): boolean; warn(line: string): void },
): StoreApi<NewRowRequestState> =>
  createNewRowRequest({
    ensureLoaded: lists.ensureLoaded,
    readOnlyReason: lists.readOnlyReason,
    settling,
    boxOpen: () => rowBox.store.getState().row !== null || newRow.getState().asking || isBoxOpen(),
    rowState: () => rowState.getState().picked,
    backToRows() {
      // The Row State is picked before the read, so that the cards are read for it.
      rowState.getState().pick('rows');
      void cards.load();
    },
    refusal: () => newRowRequestRefusal(newRowPlaces()),
    start: () => newRow.getState().start(),
    warn,
  });
