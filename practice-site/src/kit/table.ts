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
  /** Calls the listener at every write, with the row as it is now (none once removed) and as it was. */
  onChange(listener: TableListener<Row>): () => void;
}

export type TableListener<Row> = (change: { id: string; row: Row | undefined; was: Row | undefined }) => void;

export interface TableParts {
  onRead(): void;
  /** Called at each write, with a function that undoes it. */
  onWrite(takeBack: () => void): void;
}

export function createTable<Row extends { id: string }>({ onRead, onWrite }: TableParts): Table<Row> {
  let held = new Map<string, Row>();
  /** By the id of a row, its position. A row whose removal is undone returns to the position that it had. */
  const places = new Map<string, number>();
  let lastPlace = 0;
  let isInOrder = true;
  const listeners = new Set<TableListener<Row>>();

  const set = (id: string, row: Row | undefined, place: number | undefined) => {
    const was = held.get(id);
    if (row) {
      held.set(id, row);
      places.set(id, place ?? ++lastPlace);
    } else {
      held.delete(id);
      places.delete(id);
    }
    return was;
  };
  const tell: TableListener<Row> = (change) => {
    for (const listener of [...listeners]) listener(change);
  };

  const write = (id: string, row: Row | undefined) => {
    const place = places.get(id);
    const was = set(id, row, place);
    onWrite(() => {
      // Another request may have written the row since, and that write stands.
      if (held.get(id) !== row) return;
      set(id, was, place);
      if (!row) isInOrder = false;
      tell({ id, row: was, was: row });
    });
    tell({ id, row, was });
  };

  const table: Table<Row> = {
    all() {
      onRead();
      if (!isInOrder) {
        held = new Map([...held].sort(([one], [other]) => places.get(one)! - places.get(other)!));
        isInOrder = true;
      }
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
      write(row.id, row);
      return row;
    },
    patch(id, change) {
      const was = held.get(id);
      return was && table.put({ ...was, ...change });
    },
    remove(id) {
      if (!held.has(id)) return false;
      write(id, undefined);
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
