import { mergedList, type MergeStates } from '../../form/merged-list';
import { rowKeys } from '../../form/row-keys';
import { isPlainRecord } from '../../value/is-plain-record';

/**
 * Lays an edited list over the newest one, for a field with several values. A list of people or linked rows is sent as
 * their ids, but read with their names.
 */
export function listOverNewest({ before, changed, newest }: MergeStates<unknown>): unknown[] | null {
  const [old, mine, theirs] = [before, changed, newest].map((value) => {
    const items = itemsOf(value);
    const keys = rowKeys(items.map((item) => JSON.stringify(item)));
    return items.map((item, place) => ({ key: keys[place]!, item }));
  }) as [KeyedItem[], KeyedItem[], KeyedItem[]];
  const merged = mergedList({ before: old, changed: mine, newest: theirs }, ({ key }) => key);
  return merged.length > 0 ? merged.map(({ item }) => item) : null;
}

interface KeyedItem {
  key: string;
  item: unknown;
}

function itemsOf(value: unknown): unknown[] {
  const items: unknown[] =
    isPlainRecord(value) && Array.isArray(value.rows) ? value.rows : [value ?? []].flat();
  return items.map((item) => (isPlainRecord(item) && !('url' in item) ? (item.id ?? item) : item));
}
