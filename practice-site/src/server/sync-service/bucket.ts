import { isDeepStrictEqual } from 'node:util';
import type { StreamRows } from '../../kit/sync-stream';

/** One change of one row, as the clients receive it. */
export interface Operation {
  /** Unique among all buckets. A later operation has a higher number. */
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
  let sentRows: StreamRows = {};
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
      for (const table of new Set([...Object.keys(sentRows), ...Object.keys(rows)]) as Set<
        keyof StreamRows
      >) {
        const [was, now] = withoutCommonEnds(sentRows[table] ?? [], rows[table] ?? []);
        for (const [id, row] of now) if (!isDeepStrictEqual(was.get(id), row)) add(table, id, row);
        for (const id of was.keys()) if (!now.has(id)) add(table, id, null);
      }
      sentRows = rows;
      return operations.length > before;
    },
  };
}

type Rows = readonly { id: string }[];

/**
 * Returns the rows between the first and the last one that differ, by their ids. Tables replace a changed row and keep
 * all others, so of 100,000 rows only a few are left to compare.
 */
function withoutCommonEnds(was: Rows, now: Rows): [Map<string, { id: string }>, Map<string, { id: string }>] {
  const most = Math.min(was.length, now.length);
  let start = 0;
  while (start < most && was[start] === now[start]) start++;
  let end = 0;
  while (end < most - start && was.at(-1 - end) === now.at(-1 - end)) end++;
  const middleOf = (rows: Rows) => new Map(rows.slice(start, rows.length - end).map((row) => [row.id, row]));
  return [middleOf(was), middleOf(now)];
}

/** Any number works, as long as it is always the same for the operation. */
export const checksumOf = (opId: number) => opId % 2 ** 32;
