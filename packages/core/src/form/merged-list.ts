import { holdsSameData } from '../value/holds-same-data';

/** Three states of one list: as it was read, as it was changed here since, and as it is now at the site. */
export interface ListStates<List> {
  before: List;
  changed: List;
  newest: List;
}

/**
 * The changed list together with what others did to it meanwhile: what they added joins at its end, and what they took
 * out goes, unless that entry was changed here.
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

/** The same for a record, whose keys are its entries. */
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
