import type { CommandProps } from '@tiptap/core';
import { Fragment, Slice, type Attrs, type Node, type NodeType } from '@tiptap/pm/model';
import type { EditorState, Transaction } from '@tiptap/pm/state';
import { ReplaceAroundStep } from '@tiptap/pm/transform';
import { isListKind, ITEM_OF, ITEMS, type ListKind } from './list-kinds';

export interface ListAround {
  node: Node;
  depth: number;
  itemName: (typeof ITEM_OF)[ListKind];
}

export interface WantedList {
  kind: ListKind;
  listAttrs?: Attrs;
  itemAttrs?: Attrs;
}

/** Returns the innermost list that contains the start of the selection. */
export function listAround({ selection: { $from } }: Pick<EditorState, 'selection'>): ListAround | null {
  for (let depth = $from.depth; depth > 0; depth--) {
    const node = $from.node(depth);
    if (isListKind(node.type.name)) return { node, depth, itemName: ITEM_OF[node.type.name] };
  }
  return null;
}

/**
 * Changes the selected items of a list to another type of list, at the same depth. The list is split around them:
 *
 *     • one        • one
 *     • two   →    ☐ two
 *     • three      • three
 */
export function changeSelectedItems(tr: Transaction, list: ListAround, wanted: WantedList): void {
  const { $from, to } = tr.selection;
  const selected: number[] = [];
  list.node.forEach((_item, offset, index) => {
    const pos = $from.start(list.depth) + offset;
    if (index >= $from.index(list.depth) && pos < to) selected.push(pos);
  });
  // Begins with the last item, so that the positions of the others stay valid.
  for (const pos of selected.reverse()) changeItem(tr, pos, wanted);
}

/** Joins the nodes before and after a position if both are lists of this type. */
export function joinListsAt(tr: Transaction, pos: number, type: NodeType): void {
  const { nodeBefore, nodeAfter } = tr.doc.resolve(pos);
  if (nodeBefore?.type === type && nodeAfter?.type === type) tr.join(pos);
}

/**
 * Takes selected lines out of their list items, and leaves them in their place. With `listDepth`, only out of lists at
 * that depth. Returns whether there were any.
 */
export function leaveLists({ tr, state }: CommandProps, listDepth?: number): boolean {
  const items: number[] = [];
  tr.doc.nodesBetween(tr.selection.from, tr.selection.to, (node, pos, parent, index) => {
    const isItemLine = node.isTextblock && index === 0 && ITEMS.includes(parent?.type.name ?? '');
    if (isItemLine && (listDepth ?? tr.doc.resolve(pos - 1).depth) === tr.doc.resolve(pos - 1).depth)
      items.push(pos - 1);
  });
  for (const pos of items.toReversed()) {
    const { nodeSize } = tr.doc.nodeAt(pos)!;
    const list = separateItems(tr, pos, pos + nodeSize);
    const end = list + nodeSize + 2;
    tr.step(new ReplaceAroundStep(list, end, list + 2, end - 2, Slice.empty, 0, true));
  }
  // Reading `state.tr` updates the state for the commands that follow. Without that, they would not see this change.
  return items.length > 0 && state.tr.docChanged;
}

/** Splits a list so that one of its parts holds only the items between two positions. Returns where that part begins. */
export function separateItems(tr: Transaction, from: number, to: number): number {
  const $from = tr.doc.resolve(from);
  const [list, first, end] = [$from.parent, $from.index(), tr.doc.resolve(to).index()];
  const splitAt = (pos: number, index: number) => {
    const attrs = { ...list.attrs, start: Number(list.attrs.start ?? 1) + index };
    tr.split(pos, 1, [{ type: list.type, attrs }]);
  };
  if (end < list.childCount) splitAt(to, end);
  if (first === 0) return from - 1;
  splitAt(from, first);
  return from + 1;
}

function changeItem(tr: Transaction, pos: number, { kind, listAttrs, itemAttrs }: WantedList): void {
  const { nodeSize } = tr.doc.nodeAt(pos)!;
  const from = separateItems(tr, pos, pos + nodeSize);
  const to = from + nodeSize + 2;

  // The list and its item are changed in one step, because neither is valid together with the other's old type.
  const { nodes } = tr.doc.type.schema;
  const shell = nodes[kind]!.create(listAttrs, nodes[ITEM_OF[kind]]!.create(itemAttrs));
  tr.step(new ReplaceAroundStep(from, to, from + 2, to - 2, new Slice(Fragment.from(shell), 0, 0), 2, true));
  joinListsAt(tr, to, shell.type);
  joinListsAt(tr, from, shell.type);
}
