import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import type { CopiedLetters } from './copied-letters';
import { writeAgain } from './write-again';
import { parentsOf, shifted, typeOf } from './yjs-items';

type Step = Y.UndoManager['undoStack'][number];

/**
 * An undo takes letters away and brings others back, and Yjs looks for both where this window left them. If a colleague
 * has copied their line since, this tells Yjs of the copy. Call it in the transaction of the undo, or of the redo, before
 * anything else.
 */
export function prepareUndo(
  transaction: Y.Transaction,
  { undoing, undoStack, redoStack }: Y.UndoManager,
  letters: CopiedLetters,
  schema: Schema,
): void {
  for (const step of (undoing ? undoStack : redoStack).toReversed()) {
    addCopies(step, transaction, letters);
    const comingBack = whatComesBack(step, transaction);
    const lineless = [...comingBack].filter((item) => !findsItsLine(item, comingBack, transaction.doc));
    for (const { id, original } of writeAgain(transaction, lineless, letters, schema))
      Y.getItemCleanStart(transaction, original).redone = id;
    // Yjs passes over a step that changes nothing.
    if (comingBack.size > 0 || takesAnythingAway(step, transaction)) return;
  }
}

/** What this step has written is taken away in the copies too. */
function addCopies(step: Step, transaction: Y.Transaction, { standInFor }: CopiedLetters): void {
  const { store } = transaction.doc;
  const copies = Y.createDeleteSet();
  function add({ client, clock }: Y.ID): void {
    const ranges = copies.clients.get(client) ?? [];
    copies.clients.set(client, ranges);
    ranges.push({ clock, len: 1 });
  }
  Y.iterateDeletedStructs(transaction, step.insertions, ({ deleted, id, length }) => {
    for (let at = 0; deleted && at < length; at++) {
      const copy = standInFor(shifted(id, at));
      if (copy.clock >= Y.getState(store, copy.client)) continue;
      add(copy);
      for (let text = typeOf(Y.getItem(store, copy))?._start; text; text = text.right)
        if (typeOf(text) instanceof Y.XmlText) add(text.id);
    }
  });
  step.insertions = Y.mergeDeleteSets([step.insertions, copies]);
}

function whatComesBack({ deletions, insertions }: Step, transaction: Y.Transaction): Set<Y.Item> {
  const items = new Set<Y.Item>();
  Y.iterateDeletedStructs(transaction, deletions, (item) => {
    const isPart = item instanceof Y.Item && item.parentSub === null && item.countable;
    if (isPart && !Y.isDeleted(insertions, item.id)) items.add(item);
  });
  return items;
}

/** Whether Yjs has a place for it: it looks for no copy of a line that is gone. */
function findsItsLine(item: Y.Item, comingBack: ReadonlySet<Y.Item>, doc: Y.Doc): boolean {
  const [parent] = parentsOf(item);
  if (!parent) return true;
  let line = parent;
  while (line.redone) line = Y.getItem(doc.store, line.redone);
  return (
    !line.deleted || (line === parent && comingBack.has(parent) && findsItsLine(parent, comingBack, doc))
  );
}

function takesAnythingAway({ insertions }: Step, transaction: Y.Transaction): boolean {
  let isAnyLeft = false;
  Y.iterateDeletedStructs(transaction, insertions, ({ deleted }) => void (isAnyLeft ||= !deleted));
  return isAnyLeft;
}
