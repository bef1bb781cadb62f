import type { SiteTables } from '../kit/feature';
import { createTable, type Table } from '../kit/table';
import type { RequestChanges } from './request-changes';

export type RowsByTable = Record<string, { id: string }[]>;

/** All tables of one site. */
export interface Database {
  tables: SiteTables;
  /** Calls the listener with the table's name after a write, or after the request that made it. */
  onWrite(listener: (table: string) => void): () => void;
  /** Runs `work` and adds the names of the tables that it read to `reads`. */
  noteReads<Result>(reads: Set<string>, work: () => Result): Result;
  /** Puts the rows into their tables. */
  load(rows: RowsByTable): void;
  dump(): RowsByTable;
}

export function createDatabase({ noteUndo, onEnd }: Pick<RequestChanges, 'noteUndo' | 'onEnd'>): Database {
  const tables = new Map<string, Table<{ id: string }>>();
  const listeners = new Set<(table: string) => void>();
  let notedReads: Set<string> | null = null;

  const tableNamed = (name: string) => {
    const known = tables.get(name);
    if (known) return known;
    const table = createTable<{ id: string }>({
      onRead: () => void notedReads?.add(name),
      onWrite: noteUndo,
    });
    const tell = () => listeners.forEach((listener) => listener(name));
    // Nobody is to see half of a request, which may still be refused.
    table.onChange(() => onEnd(tell));
    tables.set(name, table);
    return table;
  };

  return {
    // Features declare their tables as types only, so a table is created when it is first named.
    tables: new Proxy({} as SiteTables, {
      get: (_, name) => (typeof name === 'string' ? tableNamed(name) : undefined),
    }),
    onWrite(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    noteReads(reads, work) {
      notedReads = reads;
      try {
        return work();
      } finally {
        notedReads = null;
      }
    },
    load(rows) {
      for (const [name, list] of Object.entries(rows)) for (const row of list) tableNamed(name).put(row);
    },
    dump: () => Object.fromEntries([...tables].map(([name, table]) => [name, table.all()])),
  };
}
