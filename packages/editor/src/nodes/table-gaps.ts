import type { Fragment, NodeType } from '@tiptap/pm/model';

/** No table that people use has so many gaps. */
export const MOST_GAPS = 10_000;

export interface CellSpans {
  readonly colSpan: number;
  readonly rowSpan: number;
}

/**
 * How many cells the editor adds to a table, because it makes all rows as long as the longest one. A table of a few hundred
 * cells can become one of millions, which freezes or crashes every window that opens the body.
 */
export function gapsIn(rows: readonly (readonly CellSpans[])[]): number {
  /** By how much each row is longer than the one before. */
  const changes: number[] = Array.from({ length: rows.length + 1 }, () => 0);
  for (const [at, cells] of rows.entries())
    for (const { colSpan, rowSpan } of cells) {
      changes[at]! += colSpan;
      changes[Math.min(at + (rowSpan || 1), rows.length)]! -= colSpan;
    }
  let [length, total, longest] = [0, 0, 0];
  for (const change of changes.slice(0, -1)) {
    length += change;
    total += length;
    longest = Math.max(longest, length);
  }
  return longest * rows.length - total;
}

export const isFullOfGaps = ({ spec }: NodeType, rows: Fragment): boolean =>
  spec.tableRole === 'table' &&
  gapsIn(
    rows.content.map(({ children }) =>
      children.map(({ attrs }) => ({ colSpan: attrs.colspan ?? 1, rowSpan: attrs.rowspan ?? 1 })),
    ),
  ) > MOST_GAPS;
