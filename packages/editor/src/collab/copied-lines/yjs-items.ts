import * as Y from 'yjs';

/** Returns the id of the letter that is `by` places after this one, if one window wrote them in one sequence. */
export const shifted = ({ client, clock }: Y.ID, by: number) => Y.createID(client, clock + by);

/** Returns the element or the text that an item represents. Null for letters. */
export const typeOf = ({ content }: Y.Item): Y.XmlElement | null =>
  content instanceof Y.ContentType ? (content.type as Y.XmlElement) : null;

/** Returns the parents, beginning with the nearest. */
export function parentsOf({ parent }: Y.Item): Y.Item[] {
  const item = (parent as Y.XmlElement)._item;
  return item ? [item, ...parentsOf(item)] : [];
}

/**
 * Clears the positions that Yjs remembers for a text, because it does not notice items that are added or removed
 * directly.
 */
export const forgetPlaces = (parent: Y.Item['parent']) => void (parent as Y.XmlText)._searchMarker?.splice(0);
