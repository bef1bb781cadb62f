import * as Y from 'yjs';
import { shifted } from './yjs-items';

/**
 * Yjs restores a deleted item as a new one, and only notes where that begins. Later it may split or merge either of
 * them. An undo would then miss the second part of an item, and its letters would be lost or stay. So this splits all
 * of them at the same letters.
 */
export function alignRestored(transaction: Y.Transaction): void {
  const { store, clientID } = transaction.doc;
  const own = store.clients.get(clientID) ?? [];
  // Only this window restores items, so the new ones are always its own, and newer than the old ones.
  const lists = [...[...store.clients.values()].filter((each) => each !== own), own];
  for (const structs of lists)
    // The list grows with each split.
    for (let at = 0; at < structs.length; at++) {
      const { redone, length } = structs[at] as Y.Item;
      if (!redone) continue;
      Y.getItemCleanStart(transaction, redone);
      Y.getItemCleanEnd(transaction, store, shifted(redone, length - 1));
    }
  for (const structs of lists.toReversed())
    for (let at = structs.length - 1; at >= 0; at--)
      for (let part = structs[at] as Y.Item; part.redone;) {
        const { length } = Y.getItem(store, part.redone);
        if (length >= part.length) break;
        part = Y.getItemCleanStart(transaction, shifted(part.id, length));
      }
}
