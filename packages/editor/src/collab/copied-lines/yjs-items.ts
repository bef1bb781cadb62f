import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';

/** Returns the id of the letter that is `by` places after this one, if one window wrote them in one sequence. */
export const shifted = ({ client, clock }: Y.ID, by: number) => Y.createID(client, clock + by);

/** Whether this letter comes directly after a sequence of letters. */
export const follows = (id: Y.ID, first: Y.ID, length: number) =>
  id.client === first.client && id.clock === first.clock + length;

/** Returns the element or the text that an item represents. Null for letters. */
export const typeOf = ({ content }: Y.Item): Y.XmlElement | null =>
  content instanceof Y.ContentType ? (content.type as Y.XmlElement) : null;

/** Whether this is a cell of a table. */
export const isCell = (item: Y.Item, { nodes }: Schema): boolean =>
  /cell/.test(String(nodes[typeOf(item)?.nodeName ?? '']?.spec.tableRole));

/** Returns the parents, beginning with the nearest. */
export function parentsOf({ parent }: Y.Item): Y.Item[] {
  const item = (parent as Y.XmlElement)._item;
  return item ? [item, ...parentsOf(item)] : [];
}

/**
 * Returns a function for the parts of these items. Yjs splits an item when something is written into it, and the item
 * then only represents its first letters.
 */
export function partsLater(items: readonly Y.Item[], { store }: Y.Doc): () => Y.Item[] {
  const ranges = items.map(({ id, length }) => ({ id, length }));
  return () =>
    ranges.flatMap(({ id, length }) => {
      const parts: Y.Item[] = [];
      for (let at = 0; at < length; at += parts.at(-1)!.length) parts.push(Y.getItem(store, shifted(id, at)));
      return parts;
    });
}

/**
 * Clears the positions that Yjs remembers for a text, because it does not notice items that are added or removed
 * directly.
 */
export const forgetPlaces = (parent: Y.Item['parent']) => void (parent as Y.XmlText)._searchMarker?.splice(0);

export interface Place {
  parent: Y.XmlElement;
  /** The item to the left of the place. Null at the start. */
  left: Y.Item | null;
}

/** Writes a copy of this item, with its attributes, but not what is inside of it. */
export function writeCopy(transaction: Y.Transaction, item: Y.Item, { parent, left }: Place): Y.Item {
  const { clientID, store } = transaction.doc;
  const right = left ? left.right : parent._start;
  const id = Y.createID(clientID, Y.getState(store, clientID));
  const content = item.content.copy();
  const copy = new Y.Item(id, left, left && left.lastId, right, right && right.id, parent, null, content);
  copy.integrate(transaction, 0);
  forgetPlaces(parent);
  const [from, to] = [typeOf(item), typeOf(copy)];
  if (from && to instanceof Y.XmlElement)
    for (const [name, value] of from._map) to.setAttribute(name, value.content.getContent().at(-1));
  return copy;
}
