import { ownValue } from '../../../value/own-value';
import { objectOf, plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { collectionValue, heldTypeLists, rowsHeldIn } from './collection-wrapper';

// Other programs save the rows of a list in several forms. Some nodes keep them in one list for each data type, such as
// `boolean` and `number`. An edit is written to the list from which the row was read, and keeps all other keys and
// entries.

export type ListEdit =
  | { kind: 'add'; entry: unknown }
  | { kind: 'replace'; at: number; entry: unknown }
  | { kind: 'remove'; at: number };

export interface CollectionEntry {
  entry: unknown;
  /** The defaults for keys that the entry does not have. */
  absent: Readonly<Record<string, unknown>>;
}

/** All entries, in the order in which a run reads them. Some may not be valid rows. */
export function entriesWithAbsent(held: unknown, field: NodeField): CollectionEntry[] {
  const types = heldTypeLists(held, field);
  if (!types) return entriesOf(rowsHeldIn(held, field)).map((entry) => ({ entry, absent: {} }));
  return types.flatMap((type) =>
    entriesOf(ownValue(objectOf(held), type)).map((entry) => ({
      entry,
      absent: ownValue(field.typeLists, type) ?? {},
    })),
  );
}

/** Applies an edit to a list or an object. An index without an entry changes nothing. */
export function listEdited(list: unknown, edit: ListEdit): unknown {
  const map = plainObjectOf(list);
  if (!map) {
    const entries: unknown[] = Array.isArray(list) ? list : [];
    if (edit.kind === 'add') return [...entries, edit.entry];
    if (!(edit.at in entries)) return list;
    return edit.kind === 'replace' ? entries.with(edit.at, edit.entry) : entries.toSpliced(edit.at, 1);
  }

  const keys = Object.keys(map);
  if (edit.kind === 'add') {
    let place = keys.length;
    while (Object.hasOwn(map, place)) place += 1;
    return { ...map, [place]: edit.entry };
  }
  const key = keys[edit.at];
  if (key === undefined) return list;
  if (edit.kind === 'replace') return { ...map, [key]: edit.entry };
  return Object.fromEntries(Object.entries(map).filter(([each]) => each !== key));
}

/** The saved value after an edit. The index is that of `entriesWithAbsent`. A new entry is added to the last list. */
export function collectionEdited(held: unknown, field: NodeField, edit: ListEdit): unknown {
  const types = heldTypeLists(held, field);
  if (!types) return collectionValue(held, field, listEdited(rowsHeldIn(held, field), edit));

  const map = plainObjectOf(held)!;
  const withList = (type: string, change: ListEdit) => ({
    ...map,
    [type]: listEdited(ownValue(map, type), change),
  });
  if (edit.kind === 'add') return withList(types.at(-1)!, edit);
  let { at } = edit;
  for (const type of types) {
    const count = entriesOf(ownValue(map, type)).length;
    if (at < count) return withList(type, { ...edit, at });
    at -= count;
  }
  return held;
}

const entriesOf = (list: unknown): unknown[] => Object.values(objectOf(list) ?? {});
