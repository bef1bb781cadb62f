import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import { alignRestored } from './align-restored';
import type { CopiedLetters, Copy } from './copied-letters';
import { newestOf, type UndoOfFormats } from './undo-of-formats';
import { writeAgain } from './write-again';
import { follows, isCell, parentsOf, shifted, typeOf } from './yjs-items';

type Step = Y.UndoManager['undoStack'][number];

/** A letter that an undo moves. */
export interface MovedBack {
  /** The deleted letter in whose place it is written again. */
  old: Y.ID;
  /** Its present copy, which the undo deletes. */
  from: Y.ID;
  wasLast: boolean;
}

/** Limits how far restored letters and copies are followed, because data from another window may contain a cycle. */
const LONGEST_CHAIN = 1000;

/**
 * An undo deletes some letters and restores others, and Yjs searches for both where this window left them. If another
 * person has copied their line since, this tells Yjs about the copy. Must be called in the transaction of the undo or
 * redo, before anything else. Returns the letters that are moved, and whether somebody else has changed the body since
 * this step.
 */
export function prepareUndo(
  transaction: Y.Transaction,
  manager: Y.UndoManager,
  letters: CopiedLetters,
  formats: UndoOfFormats,
  schema: Schema,
  nobodyElseChangedSince: (step: Step) => boolean,
): { movedBack: MovedBack[]; isCrossed: boolean } {
  const stack = manager.undoing ? manager.undoStack : manager.redoStack;
  for (const step of stack.toReversed()) {
    const { movedBack, insertions, deletions } = followLetters(step, transaction, letters, schema);
    alignRestored(transaction);
    if (nobodyElseChangedSince(step)) {
      if (changesAnything(step, transaction)) return { movedBack, isCrossed: false };
      // Letters that were typed and deleted at once leave an empty step, and Yjs then also undoes the step before.
      continue;
    }
    Object.assign(step, { insertions, deletions });
    const restored = itemsToRestore(step, transaction);
    const itemsWithoutLine = [...restored].filter(
      (item) =>
        // A cell stays deleted if somebody has deleted its row since.
        !isOfLostRow(item, restored, schema, transaction.doc) &&
        (!findsItsLine(item, restored, transaction.doc) ||
          haveNeighboursLeft(item, restored, letters, transaction)),
    );
    const written = writeAgain(transaction, itemsWithoutLine, letters, schema);
    for (const { id, original } of written) Y.getItemCleanStart(transaction, original).redone = id;
    formats.restore(written, transaction);
    const hasFormats = formats.undo(step, transaction);
    if (restored.size > 0 || deletesAnything(step, transaction)) return { movedBack, isCrossed: true };
    // This step has only changed formats, which were restored just now. The undo manager would see nothing left to do
    // in it and also undo the step before. So the step is marked as done.
    if (hasFormats) {
      stack.length = stack.indexOf(step);
      manager.currStackItem = step;
      break;
    }
  }
  return { movedBack: [], isCrossed: true };
}

/** Returns the copies that an undo has made by moving letters. */
export function copiesOfUndo(
  { doc: { store }, beforeState }: Y.Transaction,
  movedBack: readonly MovedBack[],
): Copy[] {
  const copies: Copy[] = [];
  for (const { old, from, wasLast } of movedBack) {
    const { id: first, redone } = Y.getItem(store, old);
    if (!redone || redone.clock < (beforeState.get(redone.client) ?? 0)) continue;
    const id = shifted(redone, old.clock - first.clock);
    const last = copies.at(-1);
    if (last && follows(id, last.id, last.length) && follows(from, last.original, last.length)) {
      last.length++;
      last.reachesEnd = wasLast;
    } else copies.push({ id, original: from, length: 1, reachesEnd: wasLast });
  }
  return copies;
}

/**
 * Returns what the undo step must delete and restore so that no letter can be lost or exist twice, whatever others have
 * done with it meanwhile:
 *
 *   letters that the step has written    are deleted where they are now
 *   letters that it has moved            are moved back from where they are now, unless somebody has deleted them
 *   letters that it has deleted          are written again, unless they still exist in the copy of another person
 */
function followLetters(step: Step, transaction: Y.Transaction, letters: CopiedLetters, schema: Schema) {
  const { insertions, deletions } = step;
  const deleted = itemsToRestore(step, transaction);
  const { store } = transaction.doc;
  const [deletes, restores, stays] = [createRanges(), createRanges(), createRanges()];
  const movedBack: MovedBack[] = [];
  const texts: Y.Item[] = [];
  const isAlive = (id: Y.ID) => id.clock < Y.getState(store, id.client) && !Y.getItem(store, id).deleted;

  /** Returns the copy that this step has made of a letter, or the letter itself. */
  function copyInStep(letter: Y.ID): Y.ID {
    let copy = letter;
    for (let steps = 0; steps < LONGEST_CHAIN; steps++) {
      const next = letters.copiesOf(copy).find((each) => Y.isDeleted(insertions, each));
      if (!next) break;
      copy = next;
    }
    return copy;
  }

  /** Returns the letter that now exists in place of this one. */
  function livingOf(letter: Y.ID): Y.ID | null {
    let living = letter;
    for (let steps = 0; steps < LONGEST_CHAIN && !isAlive(living); steps++) {
      const { id, redone } = Y.getItem(store, living);
      const next = redone ? shifted(redone, living.clock - id.clock) : letters.keptCopyOf(living);
      if (Y.compareIDs(next, living) || next.clock >= Y.getState(store, next.client)) return null;
      living = next;
    }
    return isAlive(living) ? living : null;
  }

  /**
   * Returns what must be restored in place of this letter, which may have been restored and deleted again since. Null if
   * it is there.
   */
  function latestOf(letter: Y.ID): Y.ID | null {
    const { id, redone, deleted } = Y.getItem(store, letter);
    if (redone) return latestOf(shifted(redone, letter.clock - id.clock));
    return deleted ? letter : null;
  }
  function restore({ id, length }: Y.Item | Y.GC): void {
    for (let at = 0; at < length; at++) {
      const latest = latestOf(shifted(id, at));
      if (latest) restores.add(latest);
    }
  }

  function deleteLetter(letter: Y.ID): void {
    deletes.add(letter);
    for (let text = typeOf(Y.getItem(store, letter))?._start; text; text = text.right)
      if (typeOf(text) instanceof Y.XmlText) deletes.add(text.id);
  }

  Y.iterateDeletedStructs(transaction, deletions, (item) => {
    if (!isPart(item)) return restore(item);
    if (Y.isDeleted(insertions, item.id)) return;
    if (typeOf(item) instanceof Y.XmlText) return void texts.push(newestOf(item, store));
    for (let at = 0; at < item.length; at++) {
      const letter = shifted(item.id, at);
      const old = latestOf(letter);
      if (!old) continue;
      const after = copyInStep(letter);
      const wasMoved = !Y.compareIDs(after, letter) && !Y.isDeleted(deletions, after);
      const from = livingOf(after);
      if (wasMoved !== (from !== null)) continue;
      if (from && isOfLostRow(item, deleted, schema, transaction.doc)) {
        stays.add(from);
        continue;
      }
      restores.add(old);
      if (!from) continue;
      deleteLetter(from);
      // Yjs only deletes the text if it is empty then. If it stayed, a redo would restore a line break behind all letters.
      const [text] = parentsOf(Y.getItem(store, from));
      if (text && typeOf(text) instanceof Y.XmlText) deletes.add(text.id);
      movedBack.push({ old, from, wasLast: isLast(from, store) });
    }
  });
  const staying = Y.mergeDeleteSets([stays.set]);
  Y.iterateDeletedStructs(transaction, insertions, (item) => {
    // A new block is deleted with its attributes, but keeps them if it stays because somebody has written in it.
    const [block] = item instanceof Y.Item && item.parentSub !== null ? parentsOf(item) : [];
    if (block && Y.isDeleted(insertions, block.id)) return;
    if (!isPart(item)) return deletes.add(item.id, item.length);
    for (let at = 0; at < item.length; at++) {
      const letter = shifted(item.id, at);
      // A copy that was copied again is found by its original letter.
      const living = letters.isCopy(letter) && !isAlive(letter) ? null : livingOf(letter);
      if (living && !Y.isDeleted(staying, living)) deleteLetter(living);
    }
  });
  // If an empty text stood between two others, the editor would not show the third one.
  const letterRanges = Y.mergeDeleteSets([restores.set]);
  for (const text of texts) if (text.deleted && holdsAny(typeOf(text)!, letterRanges)) restores.add(text.id);
  return {
    movedBack,
    insertions: Y.mergeDeleteSets([deletes.set]),
    deletions: Y.mergeDeleteSets([restores.set]),
  };
}

export function createRanges(): {
  set: ReturnType<typeof Y.createDeleteSet>;
  add(start: Y.ID, length?: number): void;
} {
  const set = Y.createDeleteSet();
  return {
    set,
    add({ client, clock }: Y.ID, len = 1): void {
      const ranges = set.clients.get(client) ?? [];
      set.clients.set(client, ranges);
      ranges.push({ clock, len });
    },
  };
}

function holdsAny({ _start }: Y.XmlElement, letters: ReturnType<typeof Y.createDeleteSet>): boolean {
  for (let item = _start; item; item = item.right)
    for (let at = 0; at < item.length; at++) if (Y.isDeleted(letters, shifted(item.id, at))) return true;
  return false;
}

/** Whether no letter follows in the same text. */
function isLast(letter: Y.ID, store: Y.Doc['store']): boolean {
  const item = Y.getItem(store, letter);
  let next = item.right;
  while (next?.deleted) next = next.right;
  return !next && letter.clock === item.lastId.clock;
}

/** Whether this is a part of the body, and no attribute or format. */
const isPart = (item: Y.Item | Y.GC): item is Y.Item =>
  item instanceof Y.Item && item.parentSub === null && item.countable;

function itemsToRestore({ deletions }: Step, transaction: Y.Transaction): Set<Y.Item> {
  const items = new Set<Y.Item>();
  Y.iterateDeletedStructs(transaction, deletions, (item) => {
    if (isPart(item)) items.add(item);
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

/** Whether this belongs to a cell whose row was deleted, but not its table. */
function isOfLostRow(item: Y.Item, restored: ReadonlySet<Y.Item>, schema: Schema, doc: Y.Doc): boolean {
  const cell = [item, ...parentsOf(item)].find((each) => isCell(each, schema));
  return (
    cell !== undefined &&
    restored.has(cell) &&
    !findsItsLine(cell, restored, doc) &&
    !newestOf(parentsOf(cell)[1]!, doc.store).deleted
  );
}

/** Whether others have moved the letters beside this one to another line. Yjs would restore it in the old one. */
function haveNeighboursLeft(
  item: Y.Item,
  restored: ReadonlySet<Y.Item>,
  { keptCopyOf }: CopiedLetters,
  { doc: { store, clientID } }: Y.Transaction,
): boolean {
  if (!(item.content instanceof Y.ContentString)) return false;
  const text = newestOf(parentsOf(item)[0]!, store);
  if (text.deleted) return false;
  for (const side of ['left', 'right'] as const)
    for (let beside = item[side]; beside; beside = beside[side]) {
      if (!beside.countable || restored.has(beside)) continue;
      if (!newestOf(beside, store).deleted) return false;
      const id = keptCopyOf(side === 'left' ? beside.lastId : beside.id);
      // Letters that this window has moved do not count. They were already elsewhere, or an undo has put them back.
      if (id.client === clientID || id.clock >= Y.getState(store, id.client)) continue;
      const copy = Y.getItem(store, id);
      if (copy.deleted) continue;
      return parentsOf(copy)[0] !== text;
    }
  return false;
}

function changesAnything(step: Step, transaction: Y.Transaction): boolean {
  let restoresAny = false;
  Y.iterateDeletedStructs(transaction, step.deletions, ({ id }) => {
    restoresAny ||= !Y.isDeleted(step.insertions, id);
  });
  return restoresAny || deletesAnything(step, transaction);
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
  { redoStack, undoStack }: Y.UndoManager,
  { keptCopyOf }: CopiedLetters,
  schema: Schema,
): Y.Item[] {
  const { beforeState, changed, deleteSet, doc } = transaction;
  const typed = new Set<Y.Item>();
  const isOwn = ({ id }: Y.Item) =>
    id.clock >= (beforeState.get(id.client) ?? 0) ||
    [...undoStack, ...redoStack].some(({ insertions }) => Y.isDeleted(insertions, id));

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
    if (item.deleted || isOwn(item)) return;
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
