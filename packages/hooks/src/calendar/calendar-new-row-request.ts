import type { StoreApi } from 'zustand/vanilla';
import { createNewRowRequest, type NewRowRequestState } from '../table-view/new-row-request';
import type { CalendarStores } from './calendar-stores';

/** 新增行事曆資料 of the program's menu. Call `settle` when the address or a box over the calendar changes. */
export const createCalendarNewRowRequest = (
  { lists, rowBox, newEvent, newRow, rowState, untouched }: CalendarStores,
  { settling, warn }: { settling(): boolean; warn(line: string): void },
): StoreApi<NewRowRequestState> =>
  createNewRowRequest({
    ensureLoaded: lists.ensureLoaded,
    settling,
    boxOpen: () => rowBox.store.getState().openRow !== null || newEvent.getState().asking || !untouched(),
    rowState: () => rowState.getState().picked,
    // Nothing is reloaded here: the pick changes the read keys, and the screens then read again.
    backToRows: () => void rowState.getState().pick('rows'),
    refusal: () => newRow().heldTip,
    start: () => newEvent.getState().startBlank(),
    warn,
  });
