import { Extension } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import type { Node } from '@tiptap/pm/model';
import { Plugin, type Transaction } from '@tiptap/pm/state';
import { TableMap } from '@tiptap/pm/tables';

/**
 * If one person adds a column while another adds a row, the new row has one cell too few. Each window then adds one,
 * so the row has too many, and each window would add cells to all other rows, and so on without end. So if a row is
 * longer than the first one, its additional empty cells are deleted instead. All windows delete the same ones.
 *
 * If two people merge cells that overlap, the cell that has lost its place becomes a single one again, with all words.
 * The same is done with the overlapping cells of a pasted table. Otherwise, the library would add cells to all rows,
 * again and again.
 */
export const EvenMergedTables = Extension.create({
  name: 'evenMergedTables',
  // Must run before the plugin of the tables, which adds missing cells.
  priority: 1000,
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, _before, state) {
        const isFromOthers = transactions.some((each) => each.docChanged && isChangeOrigin(each));
        if (!isFromOthers && !transactions.some((each) => each.getMeta('paste'))) return null;
        const { tr } = state;
        state.doc.descendants((node, pos) => {
          if (node.type.spec.tableRole === 'table') evenTable(tr, node, pos + 1, isFromOthers);
          return !node.isTextblock;
        });
        return tr.docChanged ? tr : null;
      },
    }),
  ],
});

function evenTable(tr: Transaction, table: Node, start: number, isFromOthers: boolean): void {
  const { problems } = TableMap.get(table);
  if (!problems) return;
  const overlaps = problems.flatMap((each) => (each.type === 'collision' ? each.pos : []));
  for (const pos of overlaps)
    tr.setNodeMarkup(tr.mapping.map(start + pos), null, {
      ...table.nodeAt(pos)!.attrs,
      colspan: 1,
      rowspan: 1,
      colwidth: null,
    });
  if (overlaps.length > 0 || !isFromOthers) return;
  const widths = rowWidthsOf(table);
  table.forEach((row, offset, rowIndex) => {
    const spare = widths[rowIndex]! - widths[0]!;
    if (spare <= 0) return;
    const cells: { from: number; to: number }[] = [];
    row.forEach((cell, inRow, index) => {
      const from = start + offset + 1 + inRow;
      // Text may already have been typed into the last cell. Then the empty one next to it is deleted.
      if (index >= row.childCount - 2 * spare && isEmpty(cell))
        cells.push({ from, to: from + cell.nodeSize });
    });
    if (cells.length < spare) return;
    for (const { from, to } of cells.slice(-spare)) tr.delete(tr.mapping.map(from), tr.mapping.map(to));
  });
}

/** Returns how many columns each row has, including cells that extend into it from above. */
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
