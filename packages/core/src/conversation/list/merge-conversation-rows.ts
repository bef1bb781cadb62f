import { holdsSameData } from '../../value/holds-same-data';

/**
 * `next`, with the object of `current` in place of every row whose data did not change, so that a screen
 * draws only the changed rows again. Returns null when no row changed, came or left.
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
