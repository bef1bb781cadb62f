import { type AnyExtension, Extension, Mark as MarkExtension } from '@tiptap/core';
import {
  type Attrs,
  Fragment,
  type Mark,
  MarkType,
  type Node,
  type NodeType,
  type Schema,
} from '@tiptap/pm/model';
import { type BodyNode, isJsonNode } from '@velmora/core/document/body-doc';
import * as Y from 'yjs';
import { KeptBlock, KeptPiece, keptNodeOf } from '../nodes/kept-parts';
import { isFullOfGaps } from '../nodes/table-gaps';
import { BODY_FRAGMENT } from './body-document';

/**
 * The Yjs binding deletes everything that the schema does not allow, and does so for all people. But a newer version
 * of the program may write marks, attributes and blocks that this one does not have, and the edits of two people may
 * result in a block that neither of them made. So in a shared body, the schema allows all of these:
 *
 *   an unknown mark or attribute    is kept on its text or block, which is drawn without it
 *   a block that lacks a part       is drawn with that part added, unless a table lacks thousands of cells
 *   anything else                   is drawn as a `keptBlock`, or in a line a `keptPiece`, which keeps it unchanged
 */
export function keepUnknownParts(doc: Y.Doc): AnyExtension[] {
  const allowing = Extension.create({
    name: 'keepUnknownParts',
    onBeforeCreate() {
      allowUnknownParts(this.editor.schema, doc.getXmlFragment(BODY_FRAGMENT));
    },
  });
  return [UnknownMark, KeptBlock, KeptPiece, allowing];
}

/** The mark type from which the types of unknown marks are copied. */
const UnknownMark = MarkExtension.create({ name: 'unknownMark', renderHTML: () => ['span', 0] });

function allowUnknownParts(schema: Schema, body: Y.XmlFragment): void {
  const [makeMark, makeNode] = [schema.mark.bind(schema), schema.node.bind(schema)];

  const marks: Record<string, MarkType> = schema.marks;
  // Typed text is read from the page together with the marks next to it, which are then created again.
  for (const type of Object.values(marks)) {
    const create = type.create.bind(type);
    type.create = (attrs) => withAllAttrs(create(attrs), attrs);
  }
  schema.mark = (type, attrs) => {
    if (typeof type === 'string') marks[type] ??= newMarkType(schema, type, isStacked(body, type));
    return withAllAttrs(makeMark(type, attrs), attrs);
  };

  schema.node = (type, attrs, content, marks) => {
    const name = typeof type === 'string' ? type : type.name;
    // If the node that represents an unknown part was moved, it is stored as a new node with the original in `kept`.
    // This restores the original.
    if (isJsonNode(attrs?.kept)) return restored(schema, attrs.kept, name === KeptPiece.name);
    const children = Fragment.from(content);
    const named = schema.nodes[name];
    const known = named && isFullOfGaps(named, children) ? undefined : named;
    // The binding may delete elements that are empty but must not be.
    if (known?.validContent(children) || (known && children.size === 0))
      return withAllAttrs(makeNode(known, attrs, children, marks), attrs);
    const whole = known && fitted(known, attrs, children);
    if (whole) return withAllAttrs(whole, attrs);

    const kept: BodyNode = { type: name, attrs: { ...attrs }, content: children.toJSON() ?? [] };
    const isPiece = known ? known.isInline : standsInLine(body, name, schema);
    return keptNodeOf(kept, schema, isPiece)!;
  };
}

function restored(schema: Schema, kept: BodyNode, isInLine: boolean): Node {
  try {
    const node = schema.nodeFromJSON(kept);
    if (!isFullOfGaps(node.type, node.content)) return node;
  } catch {
    // This version does not know the part.
  }
  return keptNodeOf(kept, schema, isInLine)!;
}

function fitted(type: NodeType, attrs: Attrs | null | undefined, children: Fragment): Node | null {
  const allowed = children.content.map((child) => child.mark(type.allowedMarks(child.marks)));
  return type.createAndFill(attrs, allowed);
}

/** Keeps attributes that the type does not know. They are stored, but not drawn. */
function withAllAttrs<Part extends Mark | Node>(part: Part, attrs: Attrs | null | undefined): Part {
  for (const [name, value] of Object.entries(attrs ?? {}))
    if (!(name in part.attrs)) (part.attrs as Record<string, unknown>)[name] = value;
  return part;
}

function newMarkType(schema: Schema, name: string, stacks: boolean): MarkType {
  const type: MarkType = Object.create(schema.marks[UnknownMark.name]!, {
    name: { value: name },
    instance: { value: null },
    excludes: { value: (other: MarkType) => !stacks && other === type },
    create: {
      value: (attrs?: Attrs | null) => withAllAttrs(MarkType.prototype.create.call(type, attrs), attrs),
    },
  });
  return type;
}

/** If a mark can be on the same text more than once, the binding adds a hash to its name. */
function isStacked(body: Y.XmlFragment, markName: string): boolean {
  for (const text of body.createTreeWalker((part) => part instanceof Y.XmlText)) {
    const parts = (text as Y.XmlText).toDelta() as { attributes?: object }[];
    const names = parts.flatMap(({ attributes }) => Object.keys(attributes ?? {}));
    if (names.includes(markName)) return false;
    if (names.some((each) => each.startsWith(`${markName}--`))) return true;
  }
  return false;
}

/** Whether an unknown element is within the text of a line, and not between blocks. */
function standsInLine(body: Y.XmlFragment, name: string, schema: Schema): boolean {
  for (const element of body.createTreeWalker(
    (part) => part instanceof Y.XmlElement && part.nodeName === name,
  )) {
    const { parent } = element as Y.XmlElement;
    return parent instanceof Y.XmlElement && schema.nodes[parent.nodeName]?.inlineContent === true;
  }
  return false;
}
