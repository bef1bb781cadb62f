import { holdsSameData } from '../value/holds-same-data';

/** Three versions of a list: as it was read, with the changes made here, and as the site has it now. */
export interface ListStates<List> {
  before: List;
  changed: List;
  newest: List;
}

/**
 * Adds the changes of others to the changed list. Entries that they added are put at the end. Entries that they removed
 * are removed, unless they were changed here.
 */
export function mergedList<Entry>(
  { before, changed, newest }: ListStates<readonly Entry[]>,
  keyOf: (entry: Entry) => string,
): Entry[] {
  const [old, mine, theirs] = [before, changed, newest].map(
    (list) => new Map(list.map((entry) => [keyOf(entry), entry])),
  ) as [Map<string, Entry>, Map<string, Entry>, Map<string, Entry>];

  const kept = changed.flatMap((entry) => {
    const key = keyOf(entry);
    if (!old.has(key) || !holdsSameData(entry, old.get(key))) return [entry];
    return theirs.has(key) ? [theirs.get(key)!] : [];
  });
  return [...kept, ...newest.filter((entry) => !old.has(keyOf(entry)) && !mine.has(keyOf(entry)))];
}

/** The same for an object, whose properties are the entries. */
export function mergedRecord<Value>(
  states: ListStates<Readonly<Record<string, Value>>>,
): Record<string, Value> {
  const { before, changed, newest } = states;
  return Object.fromEntries(
    mergedList(
      {
        before: Object.entries(before),
        changed: Object.entries(changed),
        newest: Object.entries(newest),
      },
      ([key]) => key,
    ),
  );
}
