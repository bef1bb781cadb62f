import { Node } from '@tiptap/core';
import type { Node as DocNode, Schema } from '@tiptap/pm/model';
import { type BodyNode, isJsonNode } from '@velmora/core/document/body-doc';
import { bodyTextOf } from '@velmora/core/document/body-text';

const MOST_WORDS_SHOWN = 2000;

/**
 * Stands for a block that this version does not know, in a live body: drawn as its words, and handed on as it is.
 * Other editors have no such node, and drop what they do not know.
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

/** The same for something among the words of a line. */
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

/** Reads as `kept` itself in the body's JSON. Null in an editor that keeps no unknown parts. */
export function standInFor(kept: BodyNode, schema: Schema, isInLine: boolean): DocNode | null {
  const type = schema.nodes[isInLine ? KeptPiece.name : KeptBlock.name];
  return type ? Object.defineProperty(type.create({ kept }), 'toJSON', { value: () => kept }) : null;
}
