import { holdsSameData } from '../value/holds-same-data';

/** Three versions of a list: as it was read, with the changes made here, and as the site has it now. */
export interface ListStates<List> {
  before: List;
  changed: List;
  newest: List;
}

/**
 * Puts the changes that were made here into the list of the site. Entries that others added, removed or moved stay so,
 * unless they were changed or moved here.
 */
export function mergedList<Entry>(
  { before, changed, newest }: ListStates<readonly Entry[]>,
  keyOf: (entry: Entry) => string,
): Entry[] {
  const [old, mine, theirs] = [before, changed, newest].map(
    (list) => new Map(list.map((entry) => [keyOf(entry), entry])),
  ) as [Map<string, Entry>, Map<string, Entry>, Map<string, Entry>];

  const kept = [...mine].flatMap(([key, entry]): [string, Entry][] => {
    if (!old.has(key) || !holdsSameData(entry, old.get(key))) return [[key, entry]];
    return theirs.has(key) ? [[key, theirs.get(key)!]] : [];
  });
  const unmoved = longestInOrder(
    kept.map(([key]) => key).filter((key) => old.has(key) && theirs.has(key)),
    [...old.keys()],
  );
  const order = [...theirs.keys()].filter((key) => (mine.has(key) ? unmoved.has(key) : !old.has(key)));
  for (const [at, [key]] of kept.entries()) {
    const previous = kept[at - 1]?.[0];
    if (!unmoved.has(key)) order.splice(previous === undefined ? 0 : order.indexOf(previous) + 1, 0, key);
  }
  const entries = new Map([...theirs, ...kept]);
  return order.map((key) => entries.get(key)!);
}

/** The most keys that can be picked so that they have the same order in both lists. The others were moved. */
function longestInOrder(keys: readonly string[], before: readonly string[]): ReadonlySet<string> {
  interface Run {
    key: string;
    place: number;
    rest: Run | null;
  }
  const places = new Map(before.map((key, place) => [key, place]));
  // For each length, the run of this length whose last key comes first in `before`.
  const runs: Run[] = [];
  for (const key of keys) {
    const place = places.get(key)!;
    const at = runs.findLastIndex((run) => run.place < place);
    runs[at + 1] = { key, place, rest: runs[at] ?? null };
  }
  const picked = new Set<string>();
  for (let run = runs.at(-1) ?? null; run; run = run.rest) picked.add(run.key);
  return picked;
}

/** Like `mergedList`, but for an object, whose properties are the entries. */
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
