import { holdsSameData } from '../../value/holds-same-data';

/**
 * Returns `next`, but with the old object for every row that did not change, so that only changed rows are drawn again.
 * Returns null if nothing changed at all.
 */
export function mergeConversationRows<Row extends { id: string }>(
  current: readonly Row[],
  next: readonly Row[],
): Row[] | null {
  const currentById = new Map(current.map((row) => [row.id, row]));
  let changed = current.length !== next.length;
  const merged = next.map((row) => {
    const kept = currentById.get(row.id);
    if (kept && holdsSameData(kept, row)) return kept;
    changed = true;
    return row;
  });
  return changed ? merged : null;
}
