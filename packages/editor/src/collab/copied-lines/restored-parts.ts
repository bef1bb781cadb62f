import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import { alignRestored } from './align-restored';
import { type Copy, copiesIn, listsOf } from './copied-letters';
import { createRanges } from './undo-of-copied';
import { newestOf } from './undo-of-formats';
import { follows, parentsOf, shifted, tableRoleOf, typeOf } from './yjs-items';

/** Begins the name of each note about an undo. Other windows do not react to what was restored in reaction to one. */
const UNDO = 'undo.';

type DeleteSet = ReturnType<typeof Y.createDeleteSet>;

export interface RestoredParts {
  /** Must be called in a transaction, after this window has restored some of these items, from this clock on. */
  note(deleted: DeleteSet, clock: number, writing: Y.Transaction, isUndo: boolean): void;
  /** Returns the rows and cells that somebody else has restored too, and that must be deleted. */
  learn(transaction: Y.Transaction): Y.Item[];
  /** Whether somebody else's undo in a table arrived with this transaction. */
  hasUndo(transaction: Y.Transaction): boolean;
  /** Whether an undo in a table has restored all of these. */
  isRestored(...ids: Y.ID[]): boolean;
  /** Whether the content of this row or cell is only what was restored. */
  isUnchanged(item: Y.Item): boolean;
}

/**
 * An undo restores an item as a new one, and Yjs only notes that in the window of the undo. The undo of somebody else
 * would search for a cell in the old row, which stays deleted, or restore the same column again. So all windows note
 * it, for everything in a table.
 */
export function shareRestoredParts(doc: Y.Doc, schema: () => Schema): RestoredParts {
  const { store } = doc;
  const stored = doc.getMap<number[][]>('restored');
  let restored = Y.createDeleteSet();
  const partsOf = (item: Y.Item) => [item, ...parentsOf(item)].filter((each) => tableRoleOf(each, schema()));

  const namesIn = ({ changed }: Y.Transaction) => [...(changed.get(stored as never) ?? [])] as string[];
  const isRestored = (...ids: Y.ID[]) => ids.every((id) => Y.isDeleted(restored, id));

  function add(copies: readonly Copy[]): void {
    const added = createRanges();
    for (const { id, length } of copies) added.add(id, length);
    restored = Y.mergeDeleteSets([restored, added.set]);
  }

  function isUnchanged(item: Y.Item): boolean {
    for (let child = typeOf(item)?._start; child; child = child.right)
      if (!child.deleted && child.countable && !(isRestored(child.id, child.lastId) && isUnchanged(child)))
        return false;
    return true;
  }

  return {
    isRestored,
    isUnchanged,

    note(deleted, clock, writing, isUndo) {
      const found: Copy[] = [];
      Y.iterateDeletedStructs(writing, deleted, (item) => {
        if (!(item instanceof Y.Item) || !item.redone || partsOf(item).length === 0) return;
        const { id: original, redone: id, length } = item;
        if (id.client !== doc.clientID || id.clock < clock) return;
        const last = found.at(-1);
        if (last && follows(id, last.id, last.length) && follows(original, last.original, last.length))
          last.length += length;
        else found.push({ id, original, length, reachesEnd: false });
      });
      if (found.length === 0) return;
      add(found);
      stored.set(`${isUndo ? UNDO : ''}${doc.clientID}.${found[0]!.id.clock}`, listsOf(found));
    },

    learn(transaction) {
      const copies = namesIn(transaction)
        .flatMap((name) => copiesIn(stored.get(name), doc))
        .filter(
          ({ id, original, length }) =>
            id.client !== doc.clientID && original.clock + length <= Y.getState(store, original.client),
        );
      if (copies.length === 0) return [];
      add(copies);
      alignRestored(transaction);
      const needless: Y.Item[] = [];
      for (const { id, original, length } of copies)
        for (let at = 0, size: number; at < length; at += size) {
          const items = [original, id].map((first) => Y.getItemCleanStart(transaction, shifted(first, at)));
          const newest = items.map((item) => newestOf(item, store));
          size = Math.min(length - at, ...[...items, ...newest].map((item) => item.length));
          const cut = newest.map((item) => Y.getItemCleanEnd(transaction, store, shifted(item.id, size - 1)));
          const [known, found] = cut as [Y.Item, Y.Item];
          // One that a redo has deleted again counts too, because the next undo restores it and not the first one.
          if (found === known || (found.deleted && !known.deleted) || !isAlike(found, known)) continue;
          // Of two that exist, every window keeps the same one.
          const [kept, other] =
            known.deleted || found.id.client < known.id.client ? [found, known] : [known, found];
          // What somebody has typed since is kept.
          const around = partsOf(kept);
          if (!other.deleted && !partsOf(other).every((each) => around.includes(each) || isUnchanged(each)))
            continue;
          other.redone = kept.id;
          if (!other.deleted && tableRoleOf(other, schema())) needless.push(other);
        }
      return needless;
    },

    hasUndo: (transaction) => namesIn(transaction).some((name) => name.startsWith(UNDO)),
  };
}

/** A note from another window may name anything. */
const isAlike = (a: Y.Item, b: Y.Item) =>
  a.content?.constructor === b.content?.constructor && typeOf(a)?.nodeName === typeOf(b)?.nodeName;
