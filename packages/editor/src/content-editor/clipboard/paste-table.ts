import { Slice } from '@tiptap/pm/model';
import { Selection } from '@tiptap/pm/state';
import { findTable, isInTable } from '@tiptap/pm/tables';
import type { EditorView } from '@tiptap/pm/view';
import { countCells, isOnlyCells, linesOf } from './pasted-cells';

/**
 * Outside of a table, a single pasted cell is text, and the person goes on writing below a pasted table. Returns false
 * if ProseMirror can handle the paste by itself.
 */
export function pasteTable({ state, dispatch }: EditorView, slice: Slice): boolean {
  const blocks = slice.content.content;
  if (isInTable(state) || countCells(blocks) === 0) return false;
  const { tr } = state;
  if (isOnlyCells(blocks) && countCells(blocks) === 1) tr.replaceSelection(Slice.maxOpen(linesOf(slice)));
  else {
    tr.replaceSelection(slice);
    const table = findTable(tr.selection.$from);
    if (!table) return false;
    const $behind = tr.doc.resolve(table.pos + table.node.nodeSize);
    if (!$behind.nodeAfter?.isTextblock) {
      const line = $behind.parent.contentMatchAt($behind.index()).defaultType?.createAndFill();
      if (line) tr.insert($behind.pos, line);
    }
    tr.setSelection(Selection.near(tr.doc.resolve($behind.pos)));
  }
  dispatch(tr.scrollIntoView().setMeta('paste', true).setMeta('uiEvent', 'paste'));
  return true;
}
