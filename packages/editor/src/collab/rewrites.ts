import * as Y from 'yjs';
import { BODY_FRAGMENT } from './body-document';

/**
 * The bodies that were written outside the editor and added to this document: for each, when it was written, and the
 * Yjs client id with which its blocks were added. The id is 0 if the body was already the same, and no block was
 * added.
 */
const rewritesOf = (doc: Y.Doc) => doc.getMap<number>('rewrites');

export const holdsRewrite = (doc: Y.Doc, writtenAt: string) => rewritesOf(doc).has(writtenAt);

/** Must be called directly after the blocks were added, so that both are sent in one request. */
export function noteRewrite(doc: Y.Doc, writtenAt: string | null | undefined, client = 0): void {
  if (writtenAt) rewritesOf(doc).set(writtenAt, client);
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
