import * as Y from 'yjs';
import { newestOf } from './undo-of-formats';
import { parentsOf, typeOf } from './yjs-items';

/** How many cells of each column are noted. One would not be enough, because its row may be deleted too. */
const NOTED = 5;

/**
 * If a colleague deletes a column while a row is deleted, an undo restores a cell too many in that row, and its words
 * would stand in other columns. So this notes the other cells in the columns of a deleted row. Returns a function that
 * must be called for each change, and that returns the restored cells whose column is gone.
 */
export function followDeletedRows(): (transaction: Y.Transaction) => Y.Item[] {
  const columns = new Map<Y.Item, { others: Y.Item[]; restoredWords?: string }>();

  return ({ beforeState, changed, deleteSet, doc: { store } }) => {
    const newest = (item: Y.Item) => newestOf(item, store);
    const wasThere = ({ id, deleted }: Y.Item) =>
      id.clock < (beforeState.get(id.client) ?? 0) && (!deleted || Y.isDeleted(deleteSet, id));
    const types = [...changed.keys()] as unknown as Y.XmlElement[];
    for (const table of types.filter(({ nodeName }) => nodeName === 'table')) {
      const rows = itemsIn(table).filter(wasThere);
      const cells = rows.map((row) => itemsIn(typeOf(row)!).filter(wasThere));
      if (cells.some(({ length }) => length !== cells[0]!.length)) continue;
      const others = cells.filter((_, at) => !rows[at]!.deleted).slice(0, NOTED);
      for (const row of cells.filter((_, at) => rows[at]!.deleted))
        for (const [at, cell] of row.entries())
          columns.set(cell, { others: others.map((each) => each[at]!) });
    }
    if (!types.some(({ nodeName }) => nodeName === 'table' || nodeName === 'tableRow')) return [];

    const restored = [...columns].filter(([cell]) => !newest(cell).deleted);
    const known = new Set(restored.flatMap(([, { others }]) => others.map(newest)));
    /** If a new cell is in its place, the column was restored. If a merged one is, the column is still there. */
    function isGone(cell: Y.Item): boolean {
      let left = cell.left;
      while (left?.deleted) left = left.left;
      return (
        cell.deleted && (!left || (known.has(left) && !(Number(typeOf(left)!.getAttribute('colspan')) > 1)))
      );
    }
    return restored.flatMap(([original, column]) => {
      const cell = newest(original);
      const words = typeOf(cell)!.toJSON();
      column.restoredWords ??= words;
      const others = column.others.map(newest).filter((each) => !newest(parentsOf(each)[0]!).deleted);
      // What somebody has typed since is kept.
      return others.length > 0 && others.every(isGone) && words === column.restoredWords ? cell : [];
    });
  };
}

function itemsIn({ _start }: Y.XmlElement): Y.Item[] {
  const items: Y.Item[] = [];
  for (let item = _start; item; item = item.right) items.push(item);
  return items;
}
