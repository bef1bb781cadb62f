/*
 * Changes the table around the selection through editor command chains, and measures where buttons
 * for such changes belong on the screen. Adding a row or column goes through one shared helper
 * that does nothing outside a table, while the other changes run Tiptap's own table commands. The
 * measuring part reads the drawn DOM, so its result holds only for the layout and selection at the
 * time of the call.
 */
import type { ChainedCommands, Command, Editor } from '@tiptap/core';
import { TextSelection, type Transaction } from '@tiptap/pm/state';
import {
  addColumn,
  addRow,
  CellSelection,
  findTable,
  isInTable,
  selectedRect,
  type TableRect,
} from '@tiptap/pm/tables';

const TABLE_COMMANDS = {
  deleteColumn: (chain: ChainedCommands) => chain.deleteColumn(),
  deleteRow: (chain: ChainedCommands) => chain.deleteRow(),
  deleteTable: (chain: ChainedCommands) => chain.deleteTable(),
  mergeCells: (chain: ChainedCommands) => chain.mergeCells(),
};

export function runTableCommand(editor: Editor, command: keyof typeof TABLE_COMMANDS): void {
  TABLE_COMMANDS[command](editor.chain().focus()).run();
}

export function addColumnEnd(editor: Editor): void {
  // Columns count from 0, so the width is the index just past the last one: in a table of 3
  // columns, index 3 appends a fourth.
  addToTable(editor, (tr, rect) => addColumn(tr, rect, rect.map.width));
}

export function addRowEnd(editor: Editor): void {
  addToTable(editor, (tr, rect) => addRow(tr, rect, rect.map.height));
}

/** Puts the caret in a new line after its table. If a block were inserted at the caret, it would split the table. */
export const leaveTable: Command = ({ tr, dispatch }) => {
  const table = findTable(tr.selection.$from);
  // Returning true even without a table lets the rest of a chain run. Without `dispatch` the chain
  // is only being tested, so nothing may change.
  if (!table || !dispatch) return true;
  const after = table.pos + table.node.nodeSize;
  tr.insert(after, tr.doc.type.schema.node('paragraph'));
  // The paragraph starts at `after`, and its text one position later. For a table at 10 with size
  // 30, the line is inserted at 40 and the caret goes to 41.
  tr.setSelection(TextSelection.create(tr.doc, after + 1));
  return true;
};

function addToTable(editor: Editor, add: (tr: Transaction, rect: TableRect) => void): void {
  // `selectedRect` throws if there is no cell around the selection.
  if (!isInTable(editor.state)) return;
  editor
    .chain()
    .focus()
    .command(({ tr, state, dispatch }) => {
      if (dispatch) add(tr, selectedRect(state));
      return true;
    })
    .run();
}

/** The position of the buttons around the caret's table, in pixels from the top left corner of the editor's root. */
export type TableControlsPlace = NonNullable<ReturnType<typeof tableControlsPlace>>;

function caretCellAndTable({ view, state }: Editor): {
  cell: HTMLTableCellElement | null;
  table: HTMLTableElement | null;
} {
  const { node } = view.domAtPos(state.selection.from);
  const start = node instanceof Element ? node : node.parentElement;
  // `closest` also searches above the editor, so a table of the page around it must not count.
  const inEditor = <Found extends Element>(found?: Found | null) =>
    found && view.dom.contains(found) ? found : null;
  return {
    cell: inEditor(start?.closest<HTMLTableCellElement>('td,th')),
    table: inEditor(start?.closest('table')),
  };
}

export function tableControlsPlace(editor: Editor, root: Element) {
  if (!editor.isActive('table')) return null;
  const drawn = caretCellAndTable(editor);
  if (!drawn.cell || !drawn.table) return null;

  // Both rectangles are relative to the viewport. Subtracting the root's corner makes them
  // relative to the root: a table at 300 in a root at 100 gets 200.
  const origin = root.getBoundingClientRect();
  const cell = drawn.cell.getBoundingClientRect();
  const table = drawn.table.getBoundingClientRect();
  const top = table.top - origin.top;
  const left = table.left - origin.left;

  const { selection } = editor.state;
  // A cell selection has one range for each cell, so merging needs at least two.
  const mergeVisible = selection instanceof CellSelection && selection.ranges.length > 1;
  // For a selection of cells, the caret is in the last cell, but the button must be above all of them.
  const firstCell = Math.min(...selection.ranges.map(({ $from }) => $from.pos));
  const pickStart = mergeVisible ? editor.view.coordsAtPos(firstCell) : null;
  return {
    colTop: top + table.height / 2,
    colLeft: left + table.width + 6,
    rowTop: top + table.height + 6,
    rowLeft: left + table.width / 2,
    delColTop: top - 14,
    delColLeft: cell.left - origin.left + cell.width / 2,
    delRowTop: cell.top - origin.top + cell.height / 2,
    delRowLeft: left - 14,
    delTop: top - 14,
    delLeft: left + table.width + 8,
    mergeVisible,
    mergeTop: pickStart ? pickStart.top - origin.top - 30 : 0,
    mergeLeft: pickStart ? pickStart.left - origin.left : 0,
  };
}
