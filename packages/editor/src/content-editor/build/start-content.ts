import type { Content } from '@tiptap/core';
import type { Schema } from '@tiptap/pm/model';
import { isJsonNode, type BodyNode } from '@velmora/core/document/body-doc';

/** Returns the initial content of an editor. Null means an empty one. */
export function startContent(content: unknown, schema: Schema): Content {
  if (typeof content === 'string' || Array.isArray(content)) return content;
  return isJsonNode(content) ? withKnownParts(content, schema) : null;
}

/**
 * Returns the node without the nodes and marks that the schema does not have, or null if its own type is missing.
 * Tiptap would discard a whole body because of one such part. If nothing was removed, the same object is returned.
 */
export function withKnownParts(node: BodyNode, schema: Schema): BodyNode | null {
  const type = schema.nodes[node.type];
  // ProseMirror does not accept an empty text node.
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
