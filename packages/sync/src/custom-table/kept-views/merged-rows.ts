/*
 * Pages through the rows of several views as if they were one list. The views are grouped by
 * table, and the offset is used up group by group until the batch holds ROW_BATCH rows. A table
 * with one view is read directly at the wanted position, while views that share a table are read
 * first and merged by row id.
 */
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import type { KeptRecord, KeptViewCopy, KeptViews } from '../kept-views';
import { ROW_BATCH } from './create-kept-views';

type Rows = Pick<KeptViews, 'readRows'>;

/**
 * Returns the next rows of several views, one table after another. A row that is in two views of one table is returned
 * once.
 */
export async function mergedBatch(
  copies: readonly KeptViewCopy[],
  kept: Rows,
  offset: number,
): Promise<KeptRecord[]> {
  const batch: KeptRecord[] = [];
  let skipped = offset;
  for (const group of byTable(copies)) {
    const room = ROW_BATCH - batch.length;
    if (room === 0) break;
    const [first] = group;
    if (group.length === 1 && first) {
      const { kind, viewId, keptRowCount } = first;
      if (skipped < keptRowCount)
        batch.push(...(await kept.readRows(kind, viewId, { offset: skipped, limit: room })));
      // With offset 120 and a first view of 100 kept rows, that view is not read and 20 rows
      // remain to skip in the next table. With offset 30 nothing remains.
      skipped = Math.max(0, skipped - keptRowCount);
    } else {
      const rows = await rowsOfOneTable(group, kept);
      batch.push(...rows.slice(skipped, skipped + room));
      skipped = Math.max(0, skipped - rows.length);
    }
  }
  return batch;
}

function byTable(copies: readonly KeptViewCopy[]): KeptViewCopy[][] {
  const groups = new Map<unknown, KeptViewCopy[]>();
  for (const copy of copies) groups.set(copy.table.id, [...(groups.get(copy.table.id) ?? []), copy]);
  return [...groups.values()];
}

async function rowsOfOneTable(copies: readonly KeptViewCopy[], kept: Rows): Promise<KeptRecord[]> {
  const rows = new Map<string, KeptRecord>();
  for (const { kind, viewId } of copies) {
    for (const row of await kept.readRows(kind, viewId, { offset: 0, limit: ROW_BATCH })) {
      const id = String(row.id);
      const held = rows.get(id);
      // The row from the first view stays, and later views only add their board titles to it.
      if (!held) rows.set(id, row);
      else if (isPlainRecord(row.board_titles))
        rows.set(id, { ...held, board_titles: { ...(held.board_titles as object), ...row.board_titles } });
    }
  }
  return [...rows.values()];
}
