import { holdsSameData } from '../value/holds-same-data';

/** Three versions of a list or a record: as it was read, with the changes made here, and as the site has it now. */
export interface MergeStates<Value> {
  before: Value;
  changed: Value;
  newest: Value;
}

export type Merge<Value> = (states: MergeStates<Value>) => Value;
export type Merges<Form> = { readonly [Key in keyof Form]?: Merge<Form[Key]> };

/**
 * Puts the changes that were made here into the list of the site. Entries that others added, removed or moved stay so,
 * unless they were moved here. If both changed the same entry, the one from here is taken, or what `mergeEntry` returns.
 */
export function mergedList<Entry>(
  { before, changed, newest }: MergeStates<readonly Entry[] | null>,
  keyOf: (entry: Entry) => string,
  mergeEntry: Merge<Entry> = (states) => states.changed,
): Entry[] {
  const [old, mine, theirs] = [before, changed, newest].map(
    (list) => new Map(list?.map((entry) => [keyOf(entry), entry])),
  ) as [Map<string, Entry>, Map<string, Entry>, Map<string, Entry>];

  const kept = [...mine].flatMap(([key, entry]): [string, Entry][] => {
    const [was, now] = [old.get(key), theirs.get(key)];
    if (was === undefined) return [[key, entry]];
    if (now === undefined) return [];
    return [
      [key, holdsSameData(entry, was) ? now : mergeEntry({ before: was, changed: entry, newest: now })],
    ];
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
  // For each length, the run of that length whose last key has the earliest place in `before`.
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

/**
 * Like `mergedList`, but for a record or a form, whose properties are the entries. A value that was set here is kept, even
 * if others have removed it. `merges` are for properties that are lists or records themselves.
 */
export function mergedRecord<Form extends object>(
  { before, changed, newest }: MergeStates<Form>,
  merges: Merges<Form> = {},
): Form {
  const merged = { ...newest };
  for (const key of Object.keys({ ...before, ...changed }) as (keyof Form)[]) {
    if (holdsSameData(changed[key], before[key])) continue;
    const merge = merges[key];
    if (!(key in changed)) delete merged[key];
    else if (!merge || !(key in newest)) merged[key] = changed[key];
    else merged[key] = merge({ before: before[key], changed: changed[key], newest: newest[key] });
  }
  return merged;
}
