import { ownValue } from '../../../value/own-value';
import { objectOf, plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { collectionValue, heldTypeLists, rowsHeldIn } from './collection-wrapper';

// Other programs save the rows of a list in several forms. An edit is written to the list from which the row was read,
// and keeps all other keys and entries.

export type ListEdit =
  | { kind: 'add'; entry: unknown }
  | { kind: 'replace'; at: number; entry: unknown }
  | { kind: 'remove'; at: number };

export interface CollectionEntry {
  entry: unknown;
  /** The defaults for keys that the entry does not have. */
  absent: Readonly<Record<string, unknown>>;
}

/** All entries of the list in the order of the workflow. Some may not be valid rows. */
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

/** The saved value after an edit. The index is that of `entriesWithAbsent`. */
export function collectionEdited(
  held: unknown,
  field: NodeField,
  edit: Exclude<ListEdit, { kind: 'add' }>,
): unknown {
  const types = heldTypeLists(held, field);
  if (!types) return collectionValue(held, field, listEdited(rowsHeldIn(held, field), edit));

  const map = plainObjectOf(held)!;
  let { at } = edit;
  for (const type of types) {
    const list = ownValue(map, type);
    const count = entriesOf(list).length;
    if (at < count) return { ...map, [type]: listEdited(list, { ...edit, at }) };
    at -= count;
  }
  return held;
}

/** If there are separate lists by type, the entry is added to the last one. */
export function withCollectionEntryAdded(held: unknown, field: NodeField, entry: unknown): unknown {
  const added = (list: unknown) => listEdited(list, { kind: 'add', entry });
  const last = heldTypeLists(held, field)?.at(-1);
  if (last === undefined) return collectionValue(held, field, added(rowsHeldIn(held, field)));
  const map = plainObjectOf(held)!;
  return { ...map, [last]: added(ownValue(map, last)) };
}

const entriesOf = (list: unknown): unknown[] => Object.values(objectOf(list) ?? {});
