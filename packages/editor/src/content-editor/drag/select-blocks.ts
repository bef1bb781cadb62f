import type { Editor } from '@tiptap/core';
import type { ResolvedPos } from '@tiptap/pm/model';
import type { Selection } from '@tiptap/pm/state';
import { blocksBetween } from '../block-selection';
import { textColumnOf } from './drag-start-area';

/** Selects the whole blocks between the anchor and the row at this height of the window. */
export function selectBlocksBetween(editor: Editor, anchorPos: number, clientY: number): void {
  const { doc } = editor.state;
  const head = docPosAtRow(editor, clientY);

  trySelection(editor, () => {
    const start = snapOutOfTable(doc.resolve(Math.min(anchorPos, head)), 'start');
    const end = snapOutOfTable(doc.resolve(Math.max(anchorPos, head)), 'end');
    return head >= anchorPos ? blocksBetween(doc, start, end) : blocksBetween(doc, end, start);
  });
}

/** The start of the row at this height, or its end if `clientX` is to the right of the text. */
export function docPosAtRow({ view, state }: Editor, clientY: number, clientX = 0): number {
  const box = view.dom.getBoundingClientRect();
  const { right } = textColumnOf(view.dom, box);
  const end = view.posAtCoords({ left: right - 1, top: clientY });
  if (!end) return clientY < box.top ? 0 : state.doc.content.size;
  // Left of a nested item, the block handle may be at this height, and ProseMirror would find the item around it.
  const row = view.nodeDOM(end.inside);
  if (clientX > right || !(row instanceof Element)) return end.pos;
  // The found line of a table is the one in its last column.
  const { left } = (row.closest('tr') ?? row).getBoundingClientRect();
  return view.posAtCoords({ left: left + 1, top: clientY })?.pos ?? end.pos;
}

/** A selection of blocks never ends inside a table. The whole table is selected instead. */
function snapOutOfTable($pos: ResolvedPos, side: 'start' | 'end'): number {
  for (let depth = 1; depth <= $pos.depth; depth++) {
    if ($pos.node(depth).type.name === 'table')
      return side === 'start' ? $pos.before(depth) : $pos.after(depth);
  }
  return $pos.pos;
}

/** ProseMirror throws for a selection without any block. The selection is then not changed. */
export function trySelection({ view, state }: Editor, make: () => Selection): void {
  let selection: Selection;
  try {
    selection = make();
  } catch {
    return;
  }
  if (selection.ranges.length > 0 && !selection.eq(state.selection))
    view.dispatch(state.tr.setSelection(selection));
}
