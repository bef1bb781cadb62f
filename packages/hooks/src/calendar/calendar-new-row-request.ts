import type { StoreApi } from 'zustand/vanilla';
import { createNewRowRequest, type NewRowRequestState } from '../table-view/new-row-request';
import type { CalendarStores } from './calendar-stores';

/** Handles 新增行事曆資料 in the menu of the program. `settle` must be called when the address or a dialog changes. */
export const createCalendarNewRowRequest = (
  { lists, rowBox, newEvent, newRow, rowState, isBoxOpen }: CalendarStores,
  { settling, warn }: { settling(): boolean; warn(line: string): void },
): StoreApi<NewRowRequestState> =>
  createNewRowRequest({
    ensureLoaded: lists.ensureLoaded,
    readOnlyReason: lists.readOnlyReason,
    settling,
    boxOpen: () => rowBox.store.getState().row !== null || newEvent.getState().asking || isBoxOpen(),
    rowState: () => rowState.getState().picked,
    // Nothing is read here: changing the Row State changes the read keys, so that the events are read again.
    backToRows: () => void rowState.getState().pick('rows'),
    refusal: () => newRow().blockedBy,
    start: () => newEvent.getState().startBlank(),
    warn,
  });
