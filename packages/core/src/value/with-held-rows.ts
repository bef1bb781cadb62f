import { holdsSameData } from './holds-same-data';

/**
 * Returns `next`, but with the old object for every row that has not changed, so that it is not drawn again. If nothing has
 * changed, the old list is returned.
 */
export function withHeldRows<Row extends { id: string | number }>(
  held: readonly Row[],
  next: readonly Row[],
): readonly Row[] {
  const heldById = new Map(held.map((row) => [row.id, row]));
  const rows = next.map((row) => {
    const before = heldById.get(row.id);
    return before && holdsSameData(before, row) ? before : row;
  });
  const isSame = rows.length === held.length && rows.every((row, place) => row === held[place]);
  return isSame ? held : rows;
}
