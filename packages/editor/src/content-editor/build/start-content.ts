import type { Content } from '@tiptap/core';
import type { Schema } from '@tiptap/pm/model';
import { isJsonNode, type BodyNode } from '@velmora/core/document/body-doc';

/** What an editor starts with. Null starts it empty. */
export function startContent(content: unknown, schema: Schema): Content {
  if (typeof content === 'string' || Array.isArray(content)) return content;
  return isJsonNode(content) ? withKnownParts(content, schema) : null;
}

/**
 * The node without the nodes and marks that the schema lacks, or null when it lacks the node's own type. Tiptap
 * would throw a whole body away for one such part. A node that loses nothing is returned as the same object.
 */
export function withKnownParts(node: BodyNode, schema: Schema): BodyNode | null {
  const type = schema.nodes[node.type];
  // ProseMirror refuses a text node without characters as it does a foreign node.
  if (!type || (type.isText && (typeof node.text !== 'string' || node.text === ''))) return null;

  let known = node;
  if (Array.isArray(node.content)) {
    const content = node.content.flatMap(
      (child) => (isJsonNode(child) && withKnownParts(child, schema)) || [],
    );
    if (!hasSameItems(content, node.content)) known = { ...known, content };
  }
  if (Array.isArray(node.marks)) {
    const marks = node.marks.filter((mark) => isJsonNode(mark) && mark.type in schema.marks);
    if (marks.length < node.marks.length) known = { ...known, marks };
  }
  const isEmpty = !Array.isArray(known.content) || known.content.length === 0;
  if (isEmpty && !type.isLeaf && !type.contentMatch.validEnd) {
    known = { ...known, content: type.createAndFill()?.content.toJSON() ?? [] };
  }
  return known;
}

function hasSameItems(first: readonly unknown[], second: readonly unknown[]): boolean {
  return first.length === second.length && first.every((item, index) => item === second[index]);
}
