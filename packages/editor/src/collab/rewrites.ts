import { bytesToBase64 } from '@velmora/core/text/base64';
import * as Y from 'yjs';
import { BODY_FRAGMENT } from './body-document';

/** A body that was written outside the editor, and then added to the document. */
export interface Rewrite {
  /** The time at which it was read from the site, in ISO form. */
  readAt: string;
  /** Identifies its content. */
  hash: number;
}

/**
 * The bodies that were written outside the editor and added to this document: for each, the Yjs client id with which its
 * blocks were added. The id is 0 if the body was already the same, and no block was added. The keys sort by time.
 */
const rewritesOf = (doc: Y.Doc) => doc.getMap<number>('rewrites');
const keyOf = ({ readAt, hash }: Rewrite) => `${readAt} ${hash}`;

/** The last of those whose Cached Copy was saved, so that the site no longer marks them. */
const savedIn = (doc: Y.Doc) => doc.getMap<string>('savedRewrites');
const LAST = 'last';

function unsavedKeys(doc: Y.Doc): string[] {
  const saved = savedIn(doc).get(LAST) ?? '';
  return [...rewritesOf(doc).keys()].filter((key) => key > saved).toSorted();
}

/**
 * Whether this content was added, and no copy was saved since. After a save, the same content can only come from another
 * rewrite.
 */
export const holdsRewrite = (doc: Y.Doc, hash: number) =>
  unsavedKeys(doc).some((key) => key.endsWith(` ${hash}`));

/** Must be called directly after the blocks were added, so that both are sent in one request. */
export function noteRewrite(doc: Y.Doc, rewrite: Rewrite, client = 0): void {
  rewritesOf(doc).set(keyOf(rewrite), client);
}

/** Returns the update which notes that a Cached Copy was saved, as base64. Null if there is nothing to note. */
export function savedCopyNote(doc: Y.Doc): string | null {
  const last = unsavedKeys(doc).at(-1);
  if (last === undefined) return null;
  const copy = new Y.Doc();
  Y.applyUpdate(copy, Y.encodeStateAsUpdate(doc));
  savedIn(copy).set(LAST, last);
  const note = Y.encodeStateAsUpdate(copy, Y.encodeStateVector(doc));
  copy.destroy();
  return bytesToBase64(note);
}

/**
 * A body from outside replaces everything that its window knows. So two of them can only be in the document together
 * if the earlier one arrived late. Its blocks are then deleted, except those in which somebody has written.
 */
export function watchForLateRewrites(doc: Y.Doc, origin: string): void {
  rewritesOf(doc).observe(() => Y.transact(doc, () => dropLateRewrites(doc), origin));
}

function dropLateRewrites(doc: Y.Doc): void {
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const blocks = fragment.toArray() as Y.XmlElement[];
  const present = [...rewritesOf(doc)]
    .filter(([, client]) => blocks.some((block) => clientOf(block) === client))
    .sort(([first], [second]) => (first < second ? -1 : 1))
    .map(([, client]) => client);
  const late = new Set(present.slice(0, -1).filter((client) => client !== present.at(-1)));
  for (let index = blocks.length - 1; late.size > 0 && index >= 0; index--) {
    const client = clientOf(blocks[index]!);
    if (late.has(client) && isAllBy(client, blocks[index]!)) fragment.delete(index);
  }
}

const clientOf = (block: Y.XmlElement) => block._item!.id.client;

function isAllBy(client: number, parent: Y.XmlElement | Y.XmlText): boolean {
  for (let item = parent._start; item; item = item.right) {
    if (item.deleted) continue;
    if (item.id.client !== client) return false;
    if (item.content instanceof Y.ContentType && !isAllBy(client, item.content.type as Y.XmlElement))
      return false;
  }
  return true;
}
