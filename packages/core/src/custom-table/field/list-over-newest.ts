import { mergedList, mergedRecord, type MergeStates } from '../../form/merged-list';
import { rowKeys } from '../../form/row-keys';
import { isPlainRecord } from '../../value/is-plain-record';

/**
 * Lays an edited value over the newest one. The start or the end of a time range that was not changed here is taken from
 * the newest. If the range would then end before it starts, it stays as others have set it.
 */
export function valueOverNewest(states: MergeStates<unknown>): unknown {
  const { before, changed, newest } = states;
  if (!isRange(changed)) return listOverNewest(states);
  if (!isRange(before) || !isRange(newest)) return changed;
  const merged = mergedRecord({ before, changed, newest });
  return Date.parse(merged.end ?? merged.start) < Date.parse(merged.start) ? newest : merged;
}

const isRange = (value: unknown): value is { start: string; end: string | null } =>
  isPlainRecord(value) && 'start' in value;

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
