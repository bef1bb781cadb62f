import { Fragment, Mark, type Node, type NodeType, type Schema } from '@tiptap/pm/model';
import { isJsonNode, type BodyNode } from '@velmora/core/document/body-doc';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';
import { keptNodeOf } from '../../nodes/kept-parts';

/**
 * Converts JSON from outside (a doc, a node or a list of nodes) to blocks that the schema allows. Unsafe links are
 * removed. Unknown parts are removed too, except in a shared body, which keeps unknown nodes. A node in a place where
 * it is not allowed, such as a picture in a sentence or in a table cell, is moved to the nearest place where it is.
 */
export function fittedBlocks(json: unknown, schema: Schema): Fragment {
  const content = isJsonNode(json) && json.type === 'doc' ? json.content : [json].flat();
  const nodes = childrenOf(content, schema);
  return Fragment.from(arrange(schema.topNodeType, nodes).held);
}

function childrenOf(content: unknown, schema: Schema, isInLine = false): Node[] {
  return Array.isArray(content)
    ? content.filter(isJsonNode).flatMap((child) => nodesOf(child, schema, isInLine))
    : [];
}

/** Returns the node itself, followed by the nodes that had to be moved out of it. */
function nodesOf(json: BodyNode, schema: Schema, isInLine: boolean): Node[] {
  const type = schema.nodes[json.type];
  if (!type) return [keptNodeOf(json, schema, isInLine) ?? []].flat();
  const marks = type.isInline ? marksOf(json, schema) : Mark.none;
  if (type.isText) return typeof json.text === 'string' && json.text ? [schema.text(json.text, marks)] : [];

  const attrs = isPlainRecord(json.attrs) ? json.attrs : null;
  if (type.isLeaf) return [type.create(attrs, null, marks)];

  const children = childrenOf(json.content, schema, type.isTextblock);
  if (type.isTextblock) return linesOf(type, attrs, children);
  const { held, movedOut } = arrange(type, children);
  const node = type.createAndFill(attrs, held);
  return node ? [node, ...movedOut] : movedOut;
}

function marksOf({ marks }: BodyNode, schema: Schema): readonly Mark[] {
  if (!Array.isArray(marks)) return Mark.none;
  return marks.filter(isJsonNode).reduce((set, { type, attrs }) => {
    const mark = schema.marks[type]?.create(isPlainRecord(attrs) ? attrs : null);
    return mark && (type !== 'link' || isSafeAddress(mark.attrs.href)) ? mark.addToSet(set) : set;
  }, Mark.none);
}

function isSafeAddress(href: unknown): boolean {
  return typeof href === 'string' && safeLinkAddress(href) !== REFUSED_ADDRESS;
}

/** Returns a text block, which is split in two wherever it contains a block. */
function linesOf(type: NodeType, attrs: Record<string, unknown> | null, children: Node[]): Node[] {
  const blocks: Node[] = [];
  let words: Node[] = [];
  const endLine = () => {
    const isBlank = words.every((node) => node.type.name === 'hardBreak' || node.text?.trim() === '');
    if (!isBlank) blocks.push(type.create(attrs, words));
    words = [];
  };
  for (const child of children) {
    if (child.isBlock) {
      endLine();
      blocks.push(child);
    } else if (type.contentMatch.matchType(child.type)) {
      words.push(child.mark(type.allowedMarks(child.marks)));
    }
  }
  if (blocks.length === 0) return [type.create(attrs, words)];
  endLine();
  return blocks;
}

/** Separates the nodes that a parent can contain, including what it needs before or around them, from the rest. */
function arrange(parent: NodeType, children: Node[]): { held: Node[]; movedOut: Node[] } {
  const held: Node[] = [];
  const movedOut: Node[] = [];
  let match = parent.contentMatch;
  for (const child of withWordsInParagraphs(children)) {
    const filler = match.fillBefore(Fragment.from(child));
    const fitted = filler
      ? filler.addToEnd(child)
      : Fragment.from(wrapped(child, match.findWrapping(child.type)));
    const next = fitted.size > 0 && match.matchFragment(fitted);
    if (next) {
      held.push(...fitted.content);
      match = next;
    } else {
      movedOut.push(child);
    }
  }
  return { held, movedOut };
}

function wrapped(node: Node, wrappers: readonly NodeType[] | null): Node | null {
  return (
    wrappers?.reduceRight<Node | null>((inner, type) => inner && type.createAndFill(null, inner), node) ??
    null
  );
}

function withWordsInParagraphs(nodes: Node[]): Node[] {
  const paragraph = nodes.find((node) => node.isInline)?.type.schema.nodes.paragraph;
  return paragraph ? linesOf(paragraph, null, nodes) : nodes;
}
