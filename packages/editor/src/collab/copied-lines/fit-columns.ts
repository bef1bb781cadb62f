import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import type { CopiedLetters } from './copied-letters';
import type { RestoredParts } from './restored-parts';
import { newestOf } from './undo-of-formats';
import { forgetPlaces, isCell, parentsOf, type Place, tableRoleOf, typeOf, writeCopy } from './yjs-items';

type DeleteSet = ReturnType<typeof Y.createDeleteSet>;

export interface Columns {
  /** Must be called for each change. Returns the tables whose rows or cells have changed. */
  note(transaction: Y.Transaction): Y.Item[];
  /** Gives each restored row of these tables the columns that any of the other rows has. */
  fit(tables: readonly Y.Item[], writing: Y.Transaction): void;
  /** Whether an undo has restored this letter with its cell, in a row that somebody has deleted since. */
  returnsWithRow(letter: Y.ID, store: Y.Doc['store']): boolean;
}

/**
 * If one person deletes a row and another one a column, each undo only restores what that person has deleted. So this
 * notes which cells are in one column.
 */
export function followColumns(schema: () => Schema, letters: CopiedLetters, parts: RestoredParts): Columns {
  /** For each cell the first one that was known of its column. */
  const columns = new Map<Y.Item, Y.Item>();
  /** For each deleted cell everything that was deleted together with it. */
  const deletedWith = new Map<Y.Item, DeleteSet>();

  function noteCells(rows: readonly Y.Item[][]): void {
    const [first, ...others] = rows;
    if (!first || others.some(({ length }) => length !== first.length)) return;
    for (const [at, cell] of first.entries()) {
      const cells = [cell, ...others.map((row) => row[at]!)];
      const column = cells.map((each) => columns.get(each)).find(Boolean) ?? cell;
      for (const each of cells) columns.set(each, column);
    }
  }

  /** Returns the newest cell of each column in each row, also if it is deleted. */
  function cellsIn(table: Y.Item, store: Y.Doc['store']) {
    const rows = new Map<Y.Item, { wasDeleted: boolean; cells: Map<Y.Item, Y.Item> }>();
    for (const [original, column] of columns) {
      const [old] = parentsOf(original);
      const row = newestOf(old!, store);
      if (row.deleted || parentsOf(row)[0] !== table) continue;
      const found = rows.get(row) ?? { wasDeleted: false, cells: new Map<Y.Item, Y.Item>() };
      rows.set(row, found);
      found.wasDeleted ||= row !== old;
      const cell = newestOf(original, store);
      if (found.cells.get(column)?.deleted !== false) found.cells.set(column, cell);
    }
    return [...rows].map(([row, found]) => ({ row, ...found }));
  }

  /** Restores a cell in this row, after the nearest cell before it. */
  function restore(cell: Y.Item, row: Y.Item, writing: Y.Transaction): void {
    const { store, clientID } = writing.doc;
    const deleted = deletedWith.get(cell);
    if (!deleted) return;
    const clock = Y.getState(store, clientID);
    let left = cell.left;
    while (left && parentsOf(newestOf(left, store))[0] !== row) left = left.left;
    // Letters that were deleted at other times are separated from the others.
    Y.iterateDeletedStructs(writing, deleted, () => {});
    write(cell, { parent: typeOf(row)!, left: left && newestOf(left, store) });
    parts.note(deleted, clock, writing, false);

    function write(item: Y.Item, place: Place): Y.Item {
      const copy = writeCopy(writing, item, place);
      item.redone = copy.id;
      let last: Y.Item | null = null;
      for (let child = typeOf(item)?._start; child; child = child.right)
        if (Y.isDeleted(deleted!, child.id) && letters.copiesOf(child.id).length === 0)
          last = write(child, { parent: typeOf(copy)!, left: last });
      return copy;
    }
  }

  return {
    note({ beforeState, changed, deleteSet, doc: { store } }) {
      const wasThere = ({ id, deleted }: Y.Item) =>
        id.clock < (beforeState.get(id.client) ?? 0) && (!deleted || Y.isDeleted(deleteSet, id));
      const tables = new Set<Y.Item>();
      for (const { _item } of changed.keys())
        for (const each of _item ? [_item, ...parentsOf(_item).slice(0, 1)] : [])
          if (tableRoleOf(each, schema()) === 'table') tables.add(each);
      if (tables.size === 0) return [];
      for (const table of tables) {
        noteCells(childrenOf(table, wasThere).map((row) => childrenOf(row, wasThere)));
        for (const row of childrenOf(table))
          for (const cell of childrenOf(row, ({ id }) => Y.isDeleted(deleteSet, id)))
            deletedWith.set(cell, deleteSet);
      }
      for (const [cell, column] of columns) if (cell.redone) columns.set(newestOf(cell, store), column);
      return [...tables].filter(isAlive);
    },

    fit(tables, writing) {
      for (const table of tables) {
        if (hasMerged(table)) continue;
        const rows = cellsIn(table, writing.doc.store);
        const untouched = rows.filter(({ wasDeleted }) => !wasDeleted);
        const models = untouched.length > 0 ? untouched : rows;
        for (const { row, wasDeleted, cells } of rows)
          for (const [column, cell] of wasDeleted ? cells : []) {
            const others = models.flatMap((each) => each.cells.get(column) ?? []);
            if (others.length === 0 || others.some(isAlive) !== cell.deleted) continue;
            if (cell.deleted) restore(cell, row, writing);
            else if (parts.isUnchanged(cell)) {
              cell.delete(writing);
              forgetPlaces(cell.parent);
            }
          }
      }
    },

    returnsWithRow(letter, store) {
      const item = Y.getItem(store, letter);
      const cell = [item, ...parentsOf(item)].find((each) => isCell(each, schema()));
      if (!cell || !parts.isRestored(letter, cell.id)) return false;
      const [row, table] = parentsOf(cell);
      return row!.deleted && !table!.deleted && !hasMerged(table!);
    },
  };
}

const isAlive = ({ deleted }: Y.Item) => !deleted;
const isMerged = (cell: Y.Item) =>
  ['colspan', 'rowspan'].some((name) => Number(typeOf(cell)!.getAttribute(name) ?? 1) > 1);
const hasMerged = (table: Y.Item) =>
  childrenOf(table, isAlive).some((row) => childrenOf(row, isAlive).some(isMerged));

function childrenOf(element: Y.Item, isWanted: (item: Y.Item) => boolean = () => true): Y.Item[] {
  const children: Y.Item[] = [];
  for (let item = typeOf(element)?._start; item; item = item.right) if (isWanted(item)) children.push(item);
  return children;
}
