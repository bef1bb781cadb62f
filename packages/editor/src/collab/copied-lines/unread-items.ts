import * as Y from 'yjs';
import type { CopiedLetters } from './copied-letters';
import { shifted } from './yjs-items';

type DeleteSet = ReturnType<typeof Y.createDeleteSet>;

interface ReceivedUpdate {
  authors: ReadonlySet<number>;
  /**
   * The items that the update explicitly deletes. Other items may be deleted together with them, such as the latest
   * text of a deleted line. The author of the update had not received those.
   */
  deleted: DeleteSet;
}

const RECEIVED_UPDATES = 'receivedUpdates';

export function noteUpdate(
  transaction: Y.Transaction,
  { structs, ds }: ReturnType<typeof Y.decodeUpdate>,
): void {
  const authors = new Set(structs.map(({ id }) => id.client));
  transaction.meta.set(RECEIVED_UPDATES, [...updatesIn(transaction), { authors, deleted: ds }]);
}

/** Returns the updates from other windows that were applied in this transaction. */
export const updatesIn = ({ meta }: Y.Transaction): ReceivedUpdate[] => meta.get(RECEIVED_UPDATES) ?? [];

/**
 * Returns the items that were deleted in this transaction although its author had not received them, and that have no
 * copy. Letters that the author had received are separated from them.
 */
export function unreadIn(
  transaction: Y.Transaction,
  { keptCopyOf }: CopiedLetters,
  isInvolved: (item: Y.Item) => boolean,
  isRemovedHere: (id: Y.ID) => boolean,
): Y.Item[] {
  const { deleteSet, doc } = transaction;
  const explicitlyDeleted = Y.mergeDeleteSets(updatesIn(transaction).map(({ deleted }) => deleted));
  const isUnread = (id: Y.ID) =>
    !Y.isDeleted(explicitlyDeleted, id) && Y.compareIDs(keptCopyOf(id), id) && !isRemovedHere(id);
  const unread: Y.Item[] = [];
  Y.iterateDeletedStructs(transaction, deleteSet, (item) => {
    if (!(item instanceof Y.Item) || item.parentSub !== null || !isInvolved(item)) return;
    const { id, length } = item;
    for (let from = 0, to = 0; from < length; from = to) {
      const is = isUnread(shifted(id, from));
      while (to < length && isUnread(shifted(id, to)) === is) to++;
      if (!is) continue;
      Y.getItemCleanStart(transaction, shifted(id, from));
      unread.push(Y.getItemCleanEnd(transaction, doc.store, shifted(id, to - 1)));
    }
  });
  return unread;
}

/**
 * Returns letters of this window that were left in a line although the letters before them were copied into another
 * one, either together with those after them or as the last of the line. The person who copied the line had not
 * received the letters in between.
 */
export function leftBehindIn({ changed, doc }: Y.Transaction, letters: CopiedLetters): Y.Item[] {
  const leftBehind: Y.Item[] = [];
  for (const text of changed.keys()) {
    if (!(text instanceof Y.XmlText)) continue;
    /** Returns the other text that contains the copy of a letter. */
    const copyOf = (letter: Y.ID): unknown => {
      const copy = letters.keptCopyOf(letter);
      const isKnown = copy.clock < Y.getState(doc.store, copy.client);
      const parent = letters.copiesOf(letter).length > 0 && isKnown && Y.getItem(doc.store, copy).parent;
      return parent && parent !== text ? parent : null;
    };
    let before = null as { copy: unknown; wasLast: boolean } | null;
    let between: Y.Item[] = [];
    for (let item = text._start; item; item = item.right) {
      if (!item.deleted) {
        if (item.id.client === doc.clientID) between.push(item);
        else before = null;
        continue;
      }
      // Yjs joins letters that were deleted, although perhaps only some of them had been copied.
      for (let at = 0; at < item.length; at++) {
        const letter = shifted(item.id, at);
        const copy = copyOf(letter);
        if (!copy) continue;
        if (copy === before?.copy) leftBehind.push(...between);
        before = { copy, wasLast: letters.wasLast(letter) };
        between = [];
      }
    }
    if (before?.wasLast) leftBehind.push(...between);
  }
  return leftBehind;
}
