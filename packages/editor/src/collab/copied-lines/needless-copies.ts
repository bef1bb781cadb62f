import * as Y from 'yjs';
import type { CopiedLetters, Copy } from './copied-letters';
import { updatesIn } from './unread-items';
import { forgetPlaces, parentsOf, shifted, typeOf } from './yjs-items';

/**
 * Returns the letters that must be deleted because this copy exists. If several people have copied the same letters,
 * those are all copies except the one that is kept. If this window has removed a letter, they are all its copies.
 */
export function needlessLetters(
  copy: Copy,
  { familyOf, hasRivals }: CopiedLetters,
  isRemovedHere: (id: Y.ID) => boolean,
): Y.ID[] {
  const needless: Y.ID[] = [];
  const checksRivals = hasRivals(copy);
  for (let at = 0; at < copy.length; at++) {
    const id = shifted(copy.id, at);
    if (isRemovedHere(id)) needless.push(...familyOf(id));
    else if (checksRivals) needless.push(...familyOf(id).slice(1));
  }
  return needless;
}

/**
 * Returns the copies that this window has made of letters that somebody else has meanwhile deleted. That person's window
 * would delete them as well, but may be closed.
 */
export function copiesOfDeleted(
  transaction: Y.Transaction,
  { copiesOf, allCopiesOf }: CopiedLetters,
): Y.ID[] {
  const found: Y.ID[] = [];
  for (const { authors, deleted } of updatesIn(transaction))
    for (const [client, ranges] of deleted.clients)
      for (const { clock, len } of ranges)
        for (let at = clock; at < clock + len; at++) {
          const letter = Y.createID(client, at);
          // If the author of the update has also copied the letter, they have only moved it.
          if (!copiesOf(letter).some((copy) => authors.has(copy.client))) found.push(...allCopiesOf(letter));
        }
  return found.filter((copy) => copy.client === transaction.doc.clientID);
}

/**
 * Deletes these letters. A line or a list that is then empty is deleted too, if the author of the letters created it.
 */
export function deleteLetters(transaction: Y.Transaction, letters: readonly Y.ID[]): void {
  const { store } = transaction.doc;
  const parents = new Set<Y.Item>();
  for (const id of letters) {
    if (id.clock >= Y.getState(store, id.client) || Y.getItem(store, id).deleted) continue;
    Y.getItemCleanStart(transaction, id);
    const item = Y.getItemCleanEnd(transaction, store, id);
    if (typeOf(item)?._length) {
      parents.add(item);
      continue;
    }
    item.delete(transaction);
    forgetPlaces(item.parent);
    for (const parent of parentsOf(item).slice(0, 1)) parents.add(parent);
  }
  for (const parent of parents)
    for (const each of [parent, ...parentsOf(parent)]) {
      if (each.deleted || typeOf(each)!._length > 0 || each.id.client !== parent.id.client) break;
      each.delete(transaction);
    }
}
