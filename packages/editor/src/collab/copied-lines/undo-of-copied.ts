import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import type { CopiedLetters } from './copied-letters';
import { newestOf, type UndoOfFormats } from './undo-of-formats';
import { writeAgain } from './write-again';
import { parentsOf, shifted, typeOf } from './yjs-items';

type Step = Y.UndoManager['undoStack'][number];

/**
 * An undo deletes some letters and restores others, and Yjs searches for both where this window left them. If another
 * person has copied their line since, this tells Yjs about the copy. Must be called in the transaction of the undo or
 * redo, before anything else.
 */
export function prepareUndo(
  transaction: Y.Transaction,
  manager: Y.UndoManager,
  letters: CopiedLetters,
  formats: UndoOfFormats,
  schema: Schema,
  isSinceOthers: (step: Step) => boolean,
): void {
  const stack = manager.undoing ? manager.undoStack : manager.redoStack;
  for (const step of stack.toReversed()) {
    if (isSinceOthers(step)) return;
    addCopies(step, transaction, letters);
    const restored = itemsToRestore(step, transaction);
    const itemsWithoutLine = [...restored].filter((item) => !findsItsLine(item, restored, transaction.doc));
    for (const { id, original } of writeAgain(transaction, itemsWithoutLine, letters, schema))
      Y.getItemCleanStart(transaction, original).redone = id;
    const hasFormats = formats.undo(step, transaction);
    if (restored.size > 0 || deletesAnything(step, transaction)) return;
    // This step has only changed formats, which were restored just now. The undo manager would see nothing left to do
    // in it and also undo the step before. So the step is marked as done.
    if (hasFormats) {
      stack.length = stack.indexOf(step);
      manager.currStackItem = step;
      return;
    }
  }
}

/** Makes the undo of this step also delete the copies of what the step has written. */
function addCopies(step: Step, transaction: Y.Transaction, { keptCopyOf }: CopiedLetters): void {
  const { store } = transaction.doc;
  const copies = Y.createDeleteSet();
  function add({ client, clock }: Y.ID): void {
    const ranges = copies.clients.get(client) ?? [];
    copies.clients.set(client, ranges);
    ranges.push({ clock, len: 1 });
  }
  Y.iterateDeletedStructs(transaction, step.insertions, ({ deleted, id, length }) => {
    for (let at = 0; deleted && at < length; at++) {
      const copy = keptCopyOf(shifted(id, at));
      if (copy.clock >= Y.getState(store, copy.client)) continue;
      add(copy);
      for (let text = typeOf(Y.getItem(store, copy))?._start; text; text = text.right)
        if (typeOf(text) instanceof Y.XmlText) add(text.id);
    }
  });
  step.insertions = Y.mergeDeleteSets([step.insertions, copies]);
}

function itemsToRestore({ deletions, insertions }: Step, transaction: Y.Transaction): Set<Y.Item> {
  const items = new Set<Y.Item>();
  Y.iterateDeletedStructs(transaction, deletions, (item) => {
    const isPart = item instanceof Y.Item && item.parentSub === null && item.countable;
    if (isPart && !Y.isDeleted(insertions, item.id)) items.add(item);
  });
  return items;
}

/** Whether Yjs finds the place of this item. It does not search for the copy of a deleted line. */
function findsItsLine(item: Y.Item, restored: ReadonlySet<Y.Item>, doc: Y.Doc): boolean {
  const [parent] = parentsOf(item);
  if (!parent) return true;
  const line = newestOf(parent, doc.store);
  return !line.deleted || (line === parent && restored.has(parent) && findsItsLine(parent, restored, doc));
}

function deletesAnything({ insertions }: Step, transaction: Y.Transaction): boolean {
  let isAnyLeft = false;
  Y.iterateDeletedStructs(transaction, insertions, (item) => {
    if (item instanceof Y.Item) isAnyLeft ||= !newestOf(item, transaction.doc.store).deleted;
  });
  return isAnyLeft;
}

/**
 * Returns what other people have typed into text since this window copied it. An undo that has just restored the text
 * in its old line would lose it.
 */
export function typedSince(
  transaction: Y.Transaction,
  { keptCopyOf }: CopiedLetters,
  schema: Schema,
): Y.Item[] {
  const { changed, deleteSet, doc } = transaction;
  const typed = new Set<Y.Item>();

  function wasRestored(id: Y.ID): boolean {
    const item = Y.getItem(doc.store, id);
    if (typed.has(item)) return true;
    if (!Y.isDeleted(deleteSet, id)) return false;
    for (let letter = typeOf(item)?._start; letter; letter = letter.right)
      if (wasRestored(letter.lastId)) return true;
    const copy = keptCopyOf(id);
    return !Y.compareIDs(copy, id) && !Y.getItem(doc.store, copy).deleted;
  }
  function add(item: Y.Item): void {
    if (item.deleted) return;
    typed.add(item);
    for (let child = typeOf(item)?._start; child; child = child.right) add(child);
  }
  for (const parent of changed.keys()) {
    if (
      !(parent instanceof Y.XmlText) &&
      !schema.nodes[(parent as unknown as Y.XmlElement).nodeName]?.isTextblock
    )
      continue;
    for (let item = parent._start; item; item = item.right) {
      const beside = item.origin ?? item.rightOrigin;
      if (beside && wasRestored(beside)) add(item);
    }
  }
  return [...typed];
}
