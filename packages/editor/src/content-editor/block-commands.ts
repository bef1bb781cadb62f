import type { Editor, Range } from '@tiptap/core';
import { Fragment, type Node } from '@tiptap/pm/model';
import { Selection, type Transaction } from '@tiptap/pm/state';
import { ITEMS } from '../nodes/lists/list-kinds';

/** Returns the icon next to a block: a plus if a new block can be chosen there, and otherwise a grip. */
export function handleIconFor(node: Node | null): 'plus' | 'grip' {
  const line = node && ITEMS.includes(node.type.name) && node.childCount === 1 ? node.firstChild : node;
  return !line || (line.isTextblock && !line.type.spec.code && line.childCount === 0) ? 'plus' : 'grip';
}

export function duplicateBlockAt(editor: Editor, { from, to }: Range): void {
  const { tr, doc, schema } = editor.state;
  // The copy needs new node objects, because the drag handle identifies blocks by their objects.
  const copy = Fragment.fromJSON(schema, doc.slice(from, to).content.toJSON());
  editor.view.dispatch(tr.insert(to, copy));
  editor.view.focus();
}

/** If this would leave a list or a quote empty, that is deleted too. */
export function deleteBlockAt(editor: Editor, { from, to }: Range): void {
  const tr = editor.state.tr.deleteRange(from, to);
  editor.view.dispatch(putCaretNear(tr, tr.mapping.map(from, -1)).scrollIntoView());
  editor.view.focus();
}

/** Returns a caret at the first text position at or after `pos`, or, if there is none, at the last one before it. */
export function caretNear(doc: Node, pos: number): Selection {
  const $pos = doc.resolve(Math.min(pos, doc.content.size));
  return Selection.findFrom($pos, 1, true) ?? Selection.findFrom($pos, -1, true) ?? Selection.near($pos);
}

export const putCaretNear = (tr: Transaction, pos: number): Transaction =>
  tr.setSelection(caretNear(tr.doc, pos));
