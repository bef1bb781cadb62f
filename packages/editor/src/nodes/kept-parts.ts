import { Node } from '@tiptap/core';
import type { Node as DocNode, Schema } from '@tiptap/pm/model';
import { type BodyNode, isJsonNode } from '@velmora/core/document/body-doc';
import { bodyTextOf } from '@velmora/core/document/body-text';

const MOST_WORDS_SHOWN = 2000;

/**
 * Represents a block of a shared body that this version of the program does not know. It is drawn as its text, and
 * stored unchanged. Other editors do not have this node, and remove what they do not know.
 */
export const KeptBlock = Node.create({
  name: 'keptBlock',
  group: 'block',
  atom: true,
  addAttributes: () => ({ kept: { default: null, rendered: false } }),
  renderHTML: ({ node }) => [
    'div',
    { class: 'editor-kept-block' },
    wordsOf(node.attrs.kept) || '這個版本無法顯示的區塊',
  ],
  renderText: ({ node }) => wordsOf(node.attrs.kept),
  renderMarkdown: ({ attrs }) => wordsOf(attrs?.kept),
});

/** Like `KeptBlock`, but for an unknown element inside the text of a line. */
export const KeptPiece = Node.create({
  name: 'keptPiece',
  group: 'inline',
  inline: true,
  atom: true,
  addAttributes: () => ({ kept: { default: null, rendered: false } }),
  renderHTML: ({ node }) => ['span', {}, wordsOf(node.attrs.kept)],
  renderText: ({ node }) => wordsOf(node.attrs.kept),
  renderMarkdown: ({ attrs }) => wordsOf(attrs?.kept),
});

function wordsOf(kept: unknown): string {
  return isJsonNode(kept) ? bodyTextOf(kept).slice(0, MOST_WORDS_SHOWN) : '';
}

/** Returns a node that appears as `kept` itself in the body's JSON. Null in an editor that keeps no unknown parts. */
export function keptNodeOf(kept: BodyNode, schema: Schema, isInLine: boolean): DocNode | null {
  const type = schema.nodes[isInLine ? KeptPiece.name : KeptBlock.name];
  return type ? Object.defineProperty(type.create({ kept }), 'toJSON', { value: () => kept }) : null;
}
