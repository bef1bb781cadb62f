import { Slice, type ResolvedPos } from '@tiptap/pm/model';
import { Selection, type Transaction } from '@tiptap/pm/state';
import { isInTable } from '@tiptap/pm/tables';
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
    if (!blocks.at(-1)!.type.spec.tableRole) return false;
    tr.replaceSelection(slice);
    const $behind = behindLastChange(tr);
    if ($behind?.nodeBefore?.type.spec.tableRole !== 'table') return false;
    const { parent, parentOffset } = state.selection.$to;
    const splitsLine = parent.isTextblock && parentOffset < parent.content.size;
    const next = $behind.nodeAfter;
    if (!next?.isTextblock || (next.childCount > 0 && !splitsLine)) {
      const line = $behind.parent.contentMatchAt($behind.index()).defaultType?.createAndFill();
      if (line) tr.insert($behind.pos, line);
    }
    tr.setSelection(Selection.near(tr.doc.resolve($behind.pos)));
  }
  dispatch(tr.scrollIntoView().setMeta('paste', true).setMeta('uiEvent', 'paste'));
  return true;
}

/** Returns the position between the last changed block and the next one. */
function behindLastChange({ doc, mapping }: Transaction): ResolvedPos | null {
  let end: number | null = null;
  mapping.maps.at(-1)?.forEach((_from, _to, _newFrom, newTo) => (end = newTo));
  if (end === null) return null;
  const $end = doc.resolve(end);
  return $end.parent.isTextblock ? doc.resolve($end.before()) : $end;
}
