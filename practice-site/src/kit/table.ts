import { randomUUID } from 'node:crypto';

/** One table of the site, kept in memory. Rows are replaced, never changed in place. */
export interface Table<Row extends { id: string }> {
  all(): Row[];
  get(id: string): Row | undefined;
  where(matches: Partial<Row>): Row[];
  /** The first row that matches. */
  find(matches: Partial<Row>): Row | undefined;
  /** Adds a row under a new id. */
  add(row: Omit<Row, 'id'>): Row;
  /** Adds the row, or replaces the one of the same id. */
  put(row: Row): Row;
  patch(id: string, change: Partial<Row>): Row | undefined;
  remove(id: string): boolean;
  removeWhere(matches: Partial<Row>): void;
  /** Hears every write: the row as it is now (none once removed) and as it was. */
  onChange(listener: TableListener<Row>): () => void;
}

export type TableListener<Row> = (change: { id: string; row: Row | undefined; was: Row | undefined }) => void;

export function createTable<Row extends { id: string }>(
  rows: readonly Row[] = [],
  onRead = () => {},
): Table<Row> {
  const held = new Map(rows.map((row) => [row.id, row]));
  const listeners = new Set<TableListener<Row>>();
  const tell: TableListener<Row> = (change) => {
    for (const listener of [...listeners]) listener(change);
  };

  const table: Table<Row> = {
    all() {
      onRead();
      return [...held.values()];
    },
    get(id) {
      onRead();
      return held.get(id);
    },
    where(matches) {
      const wanted = Object.entries(matches);
      return table.all().filter((row) => wanted.every(([key, value]) => row[key as keyof Row] === value));
    },
    find: (matches) => table.where(matches)[0],
    add: (row) => table.put({ ...row, id: randomUUID() } as Row),
    put(row) {
      const was = held.get(row.id);
      held.set(row.id, row);
      tell({ id: row.id, row, was });
      return row;
    },
    patch(id, change) {
      const was = held.get(id);
      return was && table.put({ ...was, ...change });
    },
    remove(id) {
      const was = held.get(id);
      if (!was) return false;
      held.delete(id);
      tell({ id, row: undefined, was });
      return true;
    },
    removeWhere(matches) {
      for (const { id } of table.where(matches)) table.remove(id);
    },
    onChange(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  return table;
}
