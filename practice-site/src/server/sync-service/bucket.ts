import { isDeepStrictEqual } from 'node:util';
import type { StreamRows } from '../../kit/sync-stream';

/** One change of one row, as the clients receive it. */
export interface Operation {
  /** Grows over all buckets. */
  opId: number;
  table: string;
  id: string;
  /** Null for a row that the client has to delete. */
  row: { id: string } | null;
}

/**
 * Everything that one stream ever sent to one person, in order, so that a client goes on from its last
 * operation. The checksum counts every operation from the first one on; the clients compare it.
 */
export interface Bucket {
  name: string;
  checksum(): number;
  count(): number;
  lastOpId(): number;
  after(opId: number): Operation[];
  /** Adds operations for what differs from the rows sent before. Returns whether anything does. */
  update(rows: StreamRows): boolean;
}

export function createBucket(name: string, nextOpId: () => number): Bucket {
  const operations: Operation[] = [];
  let sentRows = new Map<string, Map<string, { id: string }>>();
  let checksum = 0;

  const add = (table: string, id: string, row: Operation['row']) => {
    const opId = nextOpId();
    operations.push({ opId, table, id, row });
    checksum = (checksum + checksumOf(opId)) % 2 ** 32;
  };

  return {
    name,
    checksum: () => checksum,
    count: () => operations.length,
    lastOpId: () => operations.at(-1)?.opId ?? 0,

    after(opId) {
      let from = operations.length;
      while (from > 0 && operations[from - 1]!.opId > opId) from--;
      return operations.slice(from);
    },

    update(rows) {
      const before = operations.length;
      const now: typeof sentRows = new Map();
      for (const [table, list] of Object.entries(rows)) {
        const was = sentRows.get(table);
        const held = new Map(list.map((row) => [row.id, row]));
        now.set(table, held);
        for (const row of list) if (!isDeepStrictEqual(was?.get(row.id), row)) add(table, row.id, row);
      }
      for (const [table, was] of sentRows)
        for (const id of was.keys()) if (!now.get(table)?.has(id)) add(table, id, null);
      sentRows = now;
      return operations.length > before;
    },
  };
}

/** Any number works, as long as it is always the same for the operation. */
export const checksumOf = (opId: number) => opId % 2 ** 32;
