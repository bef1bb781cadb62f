import * as Y from 'yjs';

/**
 * An undo writes letters again between their old neighbours, which may have changed their order since. Another window
 * would then put the letters in another place. So everything that this transaction has written gets the neighbours
 * that it has here. Must be called before the update is made.
 */
export function storeCurrentNeighbours({ doc, beforeState }: Y.Transaction): void {
  const before = beforeState.get(doc.clientID) ?? 0;
  if (Y.getState(doc.store, doc.clientID) === before) return;
  /** The other windows add the letters in the order in which they were written, so each needs older neighbours. */
  const orderOf = ({ id }: Y.Item) => (id.client === doc.clientID && id.clock >= before ? id.clock + 1 : 0);

  const structs = doc.store.clients.get(doc.clientID)!;
  const parents = new Set<Y.XmlElement>();
  for (const item of structs.slice(Y.findIndexSS(structs, before)))
    if (item instanceof Y.Item && item.parentSub === null) parents.add(item.parent as Y.XmlElement);

  for (const { _start } of parents) {
    const older: Y.Item[] = [];
    for (let item = _start; item; item = item.right) {
      while (older.length > 0 && orderOf(older.at(-1)!) > orderOf(item)) older.pop()!.rightOrigin = item.id;
      if (orderOf(item) > 0) {
        item.origin = older.at(-1)?.lastId ?? null;
        item.rightOrigin = null;
      }
      older.push(item);
    }
  }
}
