import * as Y from 'yjs';

/** The letter so many places behind this one, of those that one window wrote in one go. */
export const shifted = ({ client, clock }: Y.ID, by: number) => Y.createID(client, clock + by);

/** The element or the text that an item is. Null for letters. */
export const typeOf = ({ content }: Y.Item): Y.XmlElement | null =>
  content instanceof Y.ContentType ? (content.type as Y.XmlElement) : null;

/** The nearest first. */
export function parentsOf({ parent }: Y.Item): Y.Item[] {
  const item = (parent as Y.XmlElement)._item;
  return item ? [item, ...parentsOf(item)] : [];
}

/** Yjs remembers where in a text it has been, and does not hear of items that are put in or taken out by hand. */
export const forgetPlaces = (parent: Y.Item['parent']) => void (parent as Y.XmlText)._searchMarker?.splice(0);
