import { mergedList, type MergeStates } from '../../form/merged-list';
import { rowKeys } from '../../form/row-keys';
import { isPlainRecord } from '../../value/is-plain-record';

/** Lays an edited list over the newest one, for a field with several values. Null if the list is empty. */
export function listOverNewest({ before, changed, newest }: MergeStates<unknown>): unknown[] | null {
  const states = { before: keyed(before), changed: keyed(changed), newest: keyed(newest) };
  const merged = mergedList(states, ({ key }) => key).map(({ item }) => item);
  return merged.length > 0 ? merged : null;
}

/**
 * The value of a field with several values as a save sends it. People and linked rows are read with their names, but sent
 * as ids. Null if the list is empty.
 */
export const sentListOf = (value: unknown): unknown[] | null => {
  const items = itemsOf(value);
  return items.length > 0 ? items : null;
};

/** The same text or number may be in a list several times. */
function keyed(value: unknown): { key: string; item: unknown }[] {
  const items = itemsOf(value);
  const keys = rowKeys(items.map((item) => JSON.stringify(item)));
  return items.map((item, place) => ({ key: keys[place]!, item }));
}

function itemsOf(value: unknown): unknown[] {
  const items: unknown[] =
    isPlainRecord(value) && Array.isArray(value.rows) ? value.rows : [value ?? []].flat();
  return items.map((item) => (isPlainRecord(item) && !('url' in item) ? (item.id ?? item) : item));
}
