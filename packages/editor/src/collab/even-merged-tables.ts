import { Extension } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import type { Node } from '@tiptap/pm/model';
import { Plugin, type Transaction } from '@tiptap/pm/state';
import { TableMap } from '@tiptap/pm/tables';

/**
 * When one person adds a column while another adds a row, the new row is a cell short. Each window then fills it up,
 * so the row gets a cell too many, for which each window would widen all other rows, and so on without an end. So a
 * row that came out longer than the first one loses its spare empty cells instead: every window deletes the same ones.
 */
export const EvenMergedTables = Extension.create({
  name: 'evenMergedTables',
  // Its plugin must run before the one of the tables, which fills rows up.
  priority: 1000,
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, _before, state) {
        if (!transactions.some((each) => each.docChanged && isChangeOrigin(each))) return null;
        const { tr } = state;
        state.doc.descendants((node, pos) => {
          if (node.type.spec.tableRole === 'table') deleteSpareCells(tr, node, pos + 1);
          return !node.isTextblock;
        });
        return tr.docChanged ? tr : null;
      },
    }),
  ],
});

function deleteSpareCells(tr: Transaction, table: Node, start: number): void {
  if (!TableMap.get(table).problems) return;
  const widths = rowWidthsOf(table);
  table.forEach((row, offset, rowIndex) => {
    const spare = widths[rowIndex]! - widths[0]!;
    if (spare <= 0) return;
    const cells: { from: number; to: number }[] = [];
    row.forEach((cell, inRow, index) => {
      const from = start + offset + 1 + inRow;
      // Words may have been typed into the last cell already: then the empty one beside it goes.
      if (index >= row.childCount - 2 * spare && isEmpty(cell))
        cells.push({ from, to: from + cell.nodeSize });
    });
    if (cells.length < spare) return;
    for (const { from, to } of cells.slice(-spare)) tr.delete(tr.mapping.map(from), tr.mapping.map(to));
  });
}

/** How many columns each row fills, with the cells that reach into it from above. */
function rowWidthsOf(table: Node): number[] {
  const widths = table.children.map(() => 0);
  table.forEach((row, _offset, index) => {
    for (const { attrs } of row.children)
      for (let at = index; at < Math.min(index + attrs.rowspan, widths.length); at++)
        widths[at]! += attrs.colspan;
  });
  return widths;
}

const isEmpty = ({ attrs, childCount, firstChild, content }: Node) =>
  attrs.colspan === 1 &&
  attrs.rowspan === 1 &&
  childCount === 1 &&
  firstChild!.isTextblock &&
  content.size === 2;
