import { Extension, type CommandProps } from '@tiptap/core';
import type { Attrs, Node } from '@tiptap/pm/model';
import type { EditorState, Transaction } from '@tiptap/pm/state';
import { findWrapping } from '@tiptap/pm/transform';
import { holdsPageLink } from '../page-links/page-link-walks';
import { leaveLists, listAround, separateItems } from './lists/list-changes';
import { isListKind } from './lists/list-kinds';
import { isOnItemLine } from './lists/nested-lists';

/**
 * The first line of a list item can only be a paragraph, so Tiptap's commands for headings, code and quotes skip it, or
 * move the whole list. These change exactly the selected lines. This extension must be added after those that it changes.
 *
 * Code cannot contain a link to a page. The link would be lost, and its page would be deleted. So a line with such a link
 * neither becomes code nor is joined to it.
 */
export const BlockTypes = Extension.create({
  name: 'blockTypes',
  addCommands: () => ({
    setParagraph: () => (props) => {
      const { tr, commands } = props;
      if (!outOfLists(props)) return commands.setNode('paragraph');
      tr.setBlockType(tr.selection.from, tr.selection.to, tr.doc.type.schema.nodes.paragraph!);
      return true;
    },
    toggleHeading: (attributes) => (props) => {
      outOfLists(props);
      return props.commands.toggleNode('heading', 'paragraph', attributes);
    },
    toggleCodeBlock: (attributes) => (props) => {
      const { doc, selection } = props.tr;
      if (holdsPageLink(doc, selection.from, selection.to)) return makeOthersCode(props.tr, attributes);
      outOfLists(props);
      return props.commands.toggleNode('codeBlock', 'paragraph', attributes);
    },
    toggleBlockquote:
      () =>
      ({ tr, dispatch }) =>
        !dispatch || leaveQuote(tr) || wrapInQuote(tr),
  }),
});

/** Makes code of the selected lines that have no link to a page. */
function makeOthersCode(tr: Transaction, attributes?: Attrs): boolean {
  const { doc, selection } = tr;
  doc.nodesBetween(selection.from, selection.to, (node, pos) => {
    const at = tr.mapping.map(pos + 1);
    if (node.isTextblock && !holdsPageLink(doc, pos, pos + node.nodeSize))
      tr.setBlockType(at, at, doc.type.schema.nodes.codeBlock!, attributes);
  });
  return tr.docChanged;
}

/** Whether this key, Backspace or Delete, would join a line with a link to a page to code. */
export function joinsPageLinkToCode({ doc, selection: { $from, empty } }: EditorState, key: string): boolean {
  const { parent, parentOffset } = $from;
  const isDelete = key === 'Delete';
  if (!empty || !parent.isTextblock || parentOffset !== (isDelete ? parent.content.size : 0)) return false;
  const { nodeBefore, nodeAfter, pos } = doc.resolve(isDelete ? $from.after() : $from.before());
  const isAfterCode = nodeBefore?.type.spec.code === true && nodeBefore.content.size > 0;
  return isAfterCode && nodeAfter?.isTextblock === true && holdsPageLink(doc, pos, pos + nodeAfter.nodeSize);
}

const outOfLists = (props: CommandProps) => props.dispatch !== undefined && leaveLists(props);

const isQuote = ({ type }: Node) => type.name === 'blockquote';

function leaveQuote(tr: Transaction): boolean {
  const selectedIn = () => tr.selection.$from.blockRange(tr.selection.$to, isQuote);
  const quote = selectedIn();
  if (!quote) return false;
  if (quote.endIndex - quote.startIndex === 1) separateSelected(tr, quote.depth + 1);
  const range = selectedIn()!;
  tr.lift(range, range.depth - 1);
  return true;
}

function wrapInQuote(tr: Transaction): boolean {
  const list = listAround(tr);
  const inBoth = tr.selection.$from.sharedDepth(tr.selection.to);
  // If the selection ends outside of the list, the whole list is quoted.
  const start = list && isOnItemLine(tr, list) ? separateSelected(tr, Math.min(list.depth, inBoth)) : null;
  const { $from, $to } = tr.selection;
  const range =
    start === null
      ? $from.blockRange($to)
      : tr.doc.resolve(start).blockRange(tr.doc.resolve(start + tr.doc.nodeAt(start)!.nodeSize));
  const wrapping = range && findWrapping(range, tr.doc.type.schema.nodes.blockquote!);
  if (wrapping) tr.wrap(range, wrapping);
  return Boolean(wrapping);
}

/** Gives the selected items a list of their own, if there is a list at this depth. Returns where that begins. */
function separateSelected(tr: Transaction, depth: number): number | null {
  const { $from, $to } = tr.selection;
  if ($from.depth < depth || !isListKind($from.node(depth).type.name)) return null;
  const from = $from.posAtIndex($from.index(depth), depth);
  const to = $to.posAtIndex($to.indexAfter(depth), depth);
  return from < to ? separateItems(tr, from, to) : null;
}
