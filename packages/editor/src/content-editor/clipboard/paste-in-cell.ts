import { Fragment, Slice, type Node } from '@tiptap/pm/model';
import { TextSelection } from '@tiptap/pm/state';
import {
  addRow,
  CellSelection,
  findTable,
  handlePaste as pasteCells,
  isInTable,
  selectedRect,
  TableMap,
} from '@tiptap/pm/tables';
import type { EditorView } from '@tiptap/pm/view';
import { countCells, isOnlyCells, linesOf } from './pasted-cells';

/**
 * A cell can only contain paragraphs. For any other block, ProseMirror would split the table, and pasted cells would
 * overwrite the existing ones. So a single cell is pasted as its text, several cells are pasted into empty or new ones,
 * other blocks are pasted as their lines, and pictures are inserted after the table. Returns false if ProseMirror can
 * handle the paste by itself.
 */
export function pasteInCell(view: EditorView, slice: Slice): boolean {
  const { state } = view;
  const { paragraph, horizontalRule } = state.schema.nodes;
  const blocks = slice.content.content;
  if (!paragraph || !isInTable(state) || blocks.every((node) => node.isInline || node.type === paragraph))
    return false;

  const pictures: Node[] = [];
  slice.content.descendants((node) => {
    if (node.isBlock && !node.isTextblock && node.isLeaf && node.type !== horizontalRule) pictures.push(node);
    return !node.isTextblock;
  });

  const cells = blocks.filter((node) => node.type.spec.tableRole);
  if (isOnlyCells(blocks) && countCells(cells) > 1) {
    insertAfterTable(view, pictures);
    makeRoom(view, cells);
    const isWhole = cells.length === blocks.length;
    return pasteCells(
      view,
      new ClipboardEvent('paste'),
      isWhole ? slice : new Slice(Fragment.from(cells), 0, 0),
    );
  }

  const lines = linesOf(slice);
  if (lines.size > 0) view.dispatch(state.tr.replaceSelection(Slice.maxOpen(lines)).scrollIntoView());
  insertAfterTable(view, pictures);
  return true;
}

function insertAfterTable({ state, dispatch }: EditorView, blocks: readonly Node[]): void {
  const table = findTable(state.selection.$from);
  if (table && blocks.length > 0) dispatch(state.tr.insert(table.pos + table.node.nodeSize, [...blocks]));
}

/**
 * Makes space for pasted cells at a caret: if cells with content would be replaced, adds new rows below. If cells are
 * selected, they are replaced.
 */
function makeRoom({ state, dispatch }: EditorView, cells: readonly Node[]): void {
  if (state.selection instanceof CellSelection) return;
  const rows = cells.flatMap((node) => (node.type.spec.tableRole === 'table' ? node.children : node));
  const width = Math.max(
    ...rows.map((row) => row.children.reduce((sum, cell) => sum + Number(cell.attrs.colspan), 0)),
  );
  const rect = selectedRect(state);
  const { map, table, tableStart, left, top } = rect;
  const right = Math.min(map.width, left + width);
  const replaced = map.cellsInRect({ left, top, right, bottom: Math.min(map.height, top + rows.length) });
  if (replaced.every((pos) => table.nodeAt(pos)!.content.size <= 2)) return;

  const tr = state.tr;
  const tableNow = () => tr.doc.nodeAt(tableStart - 1)!;
  for (const _ of rows)
    addRow(tr, { ...rect, table: tableNow(), map: TableMap.get(tableNow()) }, rect.bottom);
  const firstNew = TableMap.get(tableNow()).positionAt(rect.bottom, left, tableNow());
  dispatch(tr.setSelection(TextSelection.near(tr.doc.resolve(tableStart + firstNew + 1))));
}
