import * as Y from 'yjs';
import { BODY_FRAGMENT } from './body-document';

/**
 * The rewrites from outside the editor that this document holds: when each was written, and the Yjs client id under
 * which its blocks were put in. The id is 0 if the body was the same already, and no block was put in.
 */
const rewritesOf = (doc: Y.Doc) => doc.getMap<number>('rewrites');

export const holdsRewrite = (doc: Y.Doc, writtenAt: string) => rewritesOf(doc).has(writtenAt);

/** Call it right after its blocks are put in, so that both go out in one request. */
export function noteRewrite(doc: Y.Doc, writtenAt: string | null | undefined, client = 0): void {
  if (writtenAt) rewritesOf(doc).set(writtenAt, client);
}

/**
 * A rewrite replaces all that its window knows, so two of them only stand side by side when the earlier one arrived
 * late. Its blocks are taken away again, but for those that somebody has written in.
 */
export function watchForLateRewrites(doc: Y.Doc, origin: string): void {
  rewritesOf(doc).observe(() => Y.transact(doc, () => dropLateRewrites(doc), origin));
}

function dropLateRewrites(doc: Y.Doc): void {
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const blocks = fragment.toArray() as Y.XmlElement[];
  const standing = [...rewritesOf(doc)]
    .filter(([, client]) => blocks.some((block) => clientOf(block) === client))
    .sort(([first], [second]) => (first < second ? -1 : 1))
    .map(([, client]) => client);
  const late = new Set(standing.slice(0, -1).filter((client) => client !== standing.at(-1)));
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
