import type { Schema } from '@tiptap/pm/model';
import { ySyncPluginKey } from '@tiptap/y-tiptap';
import { isRemote, CORRECTION } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { logError } from '@velmora/core/http/log-error';
import { BODY_FRAGMENT } from '../body-document';
import type { CopiedLetters, Copy } from './copied-letters';
import type { EditorSteps } from './editor-steps';
import { copiesOfJoin, findCopies } from './find-copies';
import { copiesOfDeleted, deleteLetters, needlessLetters } from './needless-copies';
import { storeCurrentNeighbours } from './undo-neighbours';
import { leftBehindIn, unreadIn } from './unread-items';
import { copiesOfUndo, createRanges, type MovedBack, prepareUndo, typedSince } from './undo-of-copied';
import { followFormats } from './undo-of-formats';
import { writeAgain } from './write-again';
import { forgetPlaces, parentsOf, partsLater, typeOf } from './yjs-items';

export interface CorrectionOptions {
  letters: CopiedLetters;
  schema(): Schema;
  /** The origin of updates that remained from an earlier opening in this window. */
  earlierOrigin: string;
  /** Returns the steps of the editor that were just written. */
  takeSteps(): EditorSteps | null;
}

/**
 * When a person splits, joins, drags or retypes a line, the line is deleted and a copy is written. Changes that
 * another person makes in the line at the same time would go wrong, so they are corrected here, before the editor is
 * told about them:
 *
 *   text that is not in the copy                    is written again, in its place in the copy
 *   text that both have copied                      stays in one copy, the same in every window
 *   text that one has copied and one has deleted    is deleted in the copy too
 *
 * Returns the function that continues this after the document was destroyed.
 */
export function correctSimultaneousChanges(
  doc: Y.Doc,
  { letters, schema, earlierOrigin, takeSteps }: CorrectionOptions,
): () => void {
  const formats = followFormats(letters);
  let deletedHere = Y.createDeleteSet();
  /** Like `deletedHere`, but without what only a correction has deleted. */
  let removedHere = Y.createDeleteSet();
  /** What this window had written and deleted when the body last changed in a way that is in no undo step. */
  let beforeOthers = { clock: 0, deleted: deletedHere };
  /** The letters that the current undo moves, and whether somebody else has changed the body since its step. */
  let currentUndo: { movedBack: MovedBack[]; isCrossed: boolean } = { movedBack: [], isCrossed: false };
  /** The lines that the current undo deletes once a colleague's words have left them, with their attributes. */
  let vacated = createRanges();
  /** How many steps could be redone before the current undo, or undone before the current redo. */
  let stepCount = 0;

  /** If nobody else has changed the body since this undo step, Yjs undoes it correctly by itself. */
  const nobodyElseChangedSince = ({ insertions, deletions }: Y.UndoManager['undoStack'][number]): boolean =>
    [...insertions.clients].every(
      ([client, ranges]) =>
        client === doc.clientID && ranges.every(({ clock }) => clock >= beforeOthers.clock),
    ) &&
    [...deletions.clients].every(([client, ranges]) =>
      ranges.every(({ clock }) => !Y.isDeleted(beforeOthers.deleted, Y.createID(client, clock))),
    );

  /**
   * The editor only draws the lines that a transaction lists as changed, but looks for the caret in the current
   * document. So the corrected lines are added to the list of the original transaction.
   */
  function changeWithin({ changed }: Y.Transaction, change: (writing: Y.Transaction) => void): void {
    Y.transact(
      doc,
      (writing) => {
        change(writing);
        for (const [type, keys] of writing.changed)
          changed.set(type, new Set([...(changed.get(type) ?? []), ...keys]));
      },
      CORRECTION,
    );
  }

  function copiesOfOwn(transaction: Y.Transaction): Copy[] {
    const { origin } = transaction;
    if (origin instanceof Y.UndoManager) return copiesOfUndo(transaction, currentUndo.movedBack);
    if (origin !== ySyncPluginKey) return copiesOfJoin(transaction);
    const steps = takeSteps();
    return steps ? findCopies(transaction, steps, doc.getXmlFragment(BODY_FRAGMENT)) : [];
  }

  function noteOwn(transaction: Y.Transaction): void {
    const { origin } = transaction;
    formats.note(transaction);
    const copies = copiesOfOwn(transaction);
    if (copies.length === 0) return;
    changeWithin(transaction, (writing) => {
      letters.note(copies);
      if (origin instanceof Y.UndoManager && currentUndo.isCrossed)
        moveTypedToCopy(writing, transaction, origin);
    });
  }

  function moveTypedToCopy(writing: Y.Transaction, undo: Y.Transaction, manager: Y.UndoManager): void {
    const { currStackItem } = manager;
    const typed = typedSince(undo, manager, letters, schema());
    const partsOfTyped = partsLater(typed, doc);
    letters.note(writeAgain(writing, typed, letters, schema()));
    deleteParts(writing, partsOfTyped());
    // Yjs has kept lines that this undo step should delete, because they contained these letters.
    for (const parent of typed.flatMap(parentsOf)) {
      const { _length, _map } = typeOf(parent)!;
      if (_length > 0 || !currStackItem || !Y.isDeleted(currStackItem.insertions, parent.id)) continue;
      for (const item of [parent, ..._map.values()]) if (!item.deleted) vacated.add(item.id);
      parent.delete(writing);
    }
  }

  function correct(transaction: Y.Transaction, learned: readonly Copy[]): void {
    const isDeletedHere = (id: Y.ID) => Y.isDeleted(deletedHere, id);
    const wasMovedHere = (id: Y.ID) => letters.copiesOf(id).some(({ client }) => client === doc.clientID);
    /** Whether the person has deleted the letter. Then no copy stays. An undo writes a new letter. */
    const isRemovedHere = (letter: Y.ID): boolean =>
      removedHere.clients.size > 0 &&
      letters.familyOf(letter).some((id) => Y.isDeleted(removedHere, id) && !wasMovedHere(id));
    const copies = copiesOfDeleted(transaction, letters);
    const needless = [...learned.flatMap((copy) => needlessLetters(copy, letters, isRemovedHere)), ...copies];
    if (needless.length > 0) changeWithin(transaction, (removal) => deleteLetters(removal, needless));

    // Only the window that wrote the text, or that deleted its line, writes it again. If several do, one copy is
    // kept.
    const isInvolved = (item: Y.Item): boolean =>
      transaction.origin === earlierOrigin ||
      item.id.client === doc.clientID ||
      parentsOf(item).some(({ id }) => isDeletedHere(id));
    // A copy of deleted letters may be in a line that was deleted too. It then counts as unread, but must not be
    // written again.
    const clocks = new Set(copies.map(({ clock }) => clock));
    const isRemoved = (id: Y.ID) => isRemovedHere(id) || (id.client === doc.clientID && clocks.has(id.clock));
    const unread = unreadIn(transaction, letters, isInvolved, isRemoved);
    const leftBehind = learned.length > 0 ? leftBehindIn(transaction, letters) : [];
    if (unread.length + leftBehind.length === 0) return;
    changeWithin(transaction, (writing) => {
      const partsOfLeft = partsLater(leftBehind, doc);
      letters.note(writeAgain(writing, [...unread, ...leftBehind], letters, schema()));
      deleteParts(writing, partsOfLeft());
    });
  }

  const isOfWindow = ({ origin }: Y.Transaction) => !isRemote(origin) && origin !== earlierOrigin;

  function onChange(transaction: Y.Transaction): void {
    const learned = letters.learn(transaction);
    const isOwn = isOfWindow(transaction);
    // The editor may tidy up after somebody else's change. As an undo step of this person, that would end the redo.
    if (!isOfWindow(doc._transactionCleanups[0]!)) transaction.meta.set('addToHistory', false);
    if (isOwn && transaction.deleteSet.clients.size > 0)
      deletedHere = Y.mergeDeleteSets([deletedHere, transaction.deleteSet]);
    // The notes about copies are in a map and change no words.
    const changesBody = [...transaction.changed.keys()].some((type) => !(type instanceof Y.Map));
    // If an undo restores a text next to another one, the binding joins them, without an origin. Yjs does not undo that.
    const isInStep = isOwn && transaction.origin !== CORRECTION && transaction.origin !== null;
    if (changesBody && !isInStep)
      beforeOthers = { clock: Y.getState(doc.store, doc.clientID), deleted: deletedHere };
    if (transaction.origin === CORRECTION) return;
    if (isOwn && transaction.deleteSet.clients.size > 0)
      removedHere = Y.mergeDeleteSets([removedHere, transaction.deleteSet]);
    safely(() => (isOwn ? noteOwn(transaction) : correct(transaction, learned)));
    if (transaction.origin instanceof Y.UndoManager) storeCurrentNeighbours(transaction);
  }

  function onStart(transaction: Y.Transaction): void {
    const { origin } = transaction;
    if (!(origin instanceof Y.UndoManager)) return;
    currentUndo = { movedBack: [], isCrossed: false };
    vacated = createRanges();
    stepCount = oppositeStack(origin).length;
    safely(() => {
      currentUndo = prepareUndo(transaction, origin, letters, formats, schema(), nobodyElseChangedSince);
    });
  }

  /**
   * The editor deletes what it cannot draw, such as a list that an undo has left empty. Yjs stores that as a second
   * step. A redo would then only restore the empty list, and the next one would look for the lines in vain.
   */
  function joinSteps(_: Y.Doc, transactions: Y.Transaction[]): void {
    const { origin } = transactions[0]!;
    if (!(origin instanceof Y.UndoManager)) return;
    const stack = oppositeStack(origin);
    const steps = stack.splice(stepCount);
    if (steps.length === 0) return;
    const step = steps[0]!;
    // The step of Yjs lacks what was deleted inside of a list that the editor then deleted too, and what the binding
    // has written to join two texts.
    const tracked = transactions.filter((each) => each.origin !== CORRECTION);
    const written = createRanges();
    for (const { beforeState, afterState } of tracked) {
      const [from, to] = [beforeState, afterState].map((state) => state.get(doc.clientID) ?? 0);
      written.add(Y.createID(doc.clientID, from!), to! - from!);
    }
    step.insertions = Y.mergeDeleteSets([written.set]);
    step.deletions = Y.mergeDeleteSets([...tracked.map(({ deleteSet }) => deleteSet), vacated.set]);
    stack.push(step);
  }

  function listen(): void {
    doc.on('beforeTransaction', onStart);
    doc.on('beforeObserverCalls', onChange);
    doc.on('afterAllTransactions', joinSteps);
  }
  listen();
  return listen;
}

const oppositeStack = ({ undoing, undoStack, redoStack }: Y.UndoManager) => (undoing ? redoStack : undoStack);

/** Deletes these items, but no element in which other content remains. */
function deleteParts(transaction: Y.Transaction, parts: readonly Y.Item[]): void {
  for (const part of parts.toReversed()) if (!typeOf(part)?._length) part.delete(transaction);
  for (const { parent } of parts) forgetPlaces(parent);
}

/** If the error were thrown further, the editor would not draw the change, and the next keystroke would undo it. */
function safely(correct: () => void): void {
  try {
    correct();
  } catch (error) {
    logError('[collab] the result of simultaneous changes could not be corrected', error);
  }
}
