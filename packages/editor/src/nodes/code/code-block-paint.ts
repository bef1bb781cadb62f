import { highlightTree } from '@lezer/highlight';
import { parser as javascript } from '@lezer/javascript';
import { parser as json } from '@lezer/json';
import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey, type Transaction } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { tokenStyleOf, TOKEN_HIGHLIGHTER } from '@velmora/core/code/token-colours';

type Parser = typeof json;

const typescript = javascript.configure({ dialect: 'ts' });

/**
 * The parsers by the name after the opening fence. The language is never guessed, because a log line would be
 * coloured like a program.
 */
const PARSERS = new Map<string, Parser>([
  ['js', javascript],
  ['javascript', javascript],
  ['jsx', javascript.configure({ dialect: 'jsx' })],
  ['ts', typescript],
  ['typescript', typescript],
  ['tsx', javascript.configure({ dialect: 'jsx ts' })],
  ['json', json],
]);

/** A longer block is not coloured, because it would be parsed again at every keystroke in it. */
export const LONGEST_PAINTED = 20_000;

export interface PaintedSpan {
  from: number;
  to: number;
  style: string;
}

interface CodeBlock {
  node: Node;
  pos: number;
}

interface Paint {
  blocks: CodeBlock[];
  decorations: DecorationSet;
}

const key = new PluginKey<Paint>('codeBlockPaint');

/** Colours code with decorations, so that the colours are neither stored nor sent to other windows. */
export const CodeBlockPaint = Extension.create({
  name: 'codeBlockPaint',
  addProseMirrorPlugins: () => [
    new Plugin<Paint>({
      key,
      state: {
        init: (_config, { doc }) => paintOf(doc),
        apply: (transaction, paint) =>
          transaction.docChanged ? (movedPaint(paint, transaction) ?? paintOf(transaction.doc)) : paint,
      },
      props: { decorations: (state) => key.getState(state)?.decorations },
    }),
  ],
});

export function parserFor(language: unknown): Parser | null {
  return (typeof language === 'string' && PARSERS.get(language.toLowerCase())) || null;
}

/** Returns every coloured range of a body, in document positions. */
export function paintedSpans(doc: Node): PaintedSpan[] {
  return codeBlocksOf(doc).flatMap(({ node, pos }) =>
    spansOf(node).map(({ from, to, style }) => ({ from: pos + 1 + from, to: pos + 1 + to, style })),
  );
}

function paintOf(doc: Node): Paint {
  const decorations = paintedSpans(doc).map(({ from, to, style }) => Decoration.inline(from, to, { style }));
  return { blocks: codeBlocksOf(doc), decorations: DecorationSet.create(doc, decorations) };
}

/** Returns the same colours at their new positions, or null if the change has affected any code block. */
function movedPaint(paint: Paint, { doc, mapping }: Transaction): Paint | null {
  const blocks = codeBlocksOf(doc);
  const areUntouched =
    blocks.length === paint.blocks.length &&
    paint.blocks.every(({ node, pos }, index) => {
      const inside = mapping.mapResult(pos + 1);
      return blocks[index]?.node === node && !inside.deleted && inside.pos === blocks[index].pos + 1;
    });
  return areUntouched ? { blocks, decorations: paint.decorations.map(mapping, doc) } : null;
}

function codeBlocksOf(doc: Node): CodeBlock[] {
  const blocks: CodeBlock[] = [];
  doc.descendants((node, pos) => {
    if (node.type.spec.code) blocks.push({ node, pos });
    return !node.isTextblock;
  });
  return blocks;
}

/** Nodes are immutable, so each version of a block is only parsed once. */
const spansByBlock = new WeakMap<Node, PaintedSpan[]>();

function spansOf(block: Node): PaintedSpan[] {
  const known = spansByBlock.get(block);
  if (known) return known;

  const spans: PaintedSpan[] = [];
  const parser = parserFor(block.attrs.language);
  if (parser && block.content.size <= LONGEST_PAINTED) {
    highlightTree(parser.parse(block.textContent), TOKEN_HIGHLIGHTER, (from, to, classes) => {
      const style = tokenStyleOf(classes);
      if (style) spans.push({ from, to, style });
    });
  }
  spansByBlock.set(block, spans);
  return spans;
}
