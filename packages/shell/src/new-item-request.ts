import { isRecord } from '@velmora/core/value/is-record';

/**
 * The state of a history entry that tells the app at its address to create a new item. It is not a part of the
 * address, so nothing is created when the address is copied or opened again.
 */
export const NEW_ITEM_REQUEST = { newItem: true } as const;

export function asksForANewItem(state: unknown): boolean {
  return isRecord(state) && state.newItem === true;
}
