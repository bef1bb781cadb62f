import type { Range } from '@tiptap/core';
import type { EditorState, Transaction } from '@tiptap/pm/state';
import { dropPoint } from '@tiptap/pm/transform';
import type { EditorView } from '@tiptap/pm/view';

/** In pixels from the top left corner of the element in which the line is drawn. */
export interface DropLineBox {
  top: number;
  left: number;
  width: number;
}

/** Returns where the dragged blocks are inserted for a finger at `pos`. Null if they would not move. */
export function touchDropTarget({ doc }: EditorState, { from, to }: Range, pos: number): number | null {
  if (pos < 0 || pos > doc.content.size) return null;
  const target = dropPoint(doc, pos, doc.slice(from, to));
  return target === null || (target >= from && target <= to) ? null : target;
}

export function touchBlockDrop(state: EditorState, carried: Range, pos: number): Transaction | null {
  const target = touchDropTarget(state, carried, pos);
  if (target === null) return null;

  // Without its only item, a list is deleted too.
  const transaction = state.tr.deleteRange(carried.from, carried.to);
  const insertAt = transaction.mapping.map(target);
  return transaction
    .replaceRange(insertAt, insertAt, state.doc.slice(carried.from, carried.to))
    .scrollIntoView();
}

/**
 * The line is drawn at the bottom of the block before the target, or, if there is none, at the top of the block after
 * it.
 */
export function dropLineBox(view: EditorView, target: number, host: Element): DropLineBox | null {
  const { nodeBefore, nodeAfter } = view.state.doc.resolve(target);
  const before = nodeBefore && boxOf(view.nodeDOM(target - nodeBefore.nodeSize));
  const block = before ?? (nodeAfter && boxOf(view.nodeDOM(target)));
  if (!block) return null;

  const { top, left } = host.getBoundingClientRect();
  return { top: (before ? block.bottom : block.top) - top - 1, left: block.left - left, width: block.width };
}

const boxOf = (node: Node | null) => (node instanceof Element ? node.getBoundingClientRect() : null);
