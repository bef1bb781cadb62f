import { isRecord } from '@velmora/core/value/is-record';

/**
 * The state of a history entry that asks the app at its address for a new item. It is no part of the address, so
 * an address that is copied or opened again asks for nothing.
 */
export const NEW_ITEM_REQUEST = { newItem: true } as const;

export function asksForANewItem(state: unknown): boolean {
  return isRecord(state) && state.newItem === true;
}
