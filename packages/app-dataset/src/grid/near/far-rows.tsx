import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { memo } from 'react';

/** The height of a line that was never drawn. */
const LEAST_LINE_HEIGHT = 36;

/** By a row's id, as its line was last seen. */
export type LineHeights = ReadonlyMap<string, number>;

export const lineHeightOf = (heights: LineHeights, { id }: CustomDataRow): number =>
  heights.get(id) ?? LEAST_LINE_HEIGHT;

interface FarRowsProps {
  rows: readonly CustomDataRow[];
  /** The same map is written to whenever lines are measured. It is read as the rows leave the view. */
  heights: LineHeights;
  columnCount: number;
  wordsOf: (row: CustomDataRow) => string;
}

/**
 * Room for rows that are far from the view. It holds their words, which the browser neither lays out nor paints, so
 * that the Find Bar still finds them and scrolls to about where they stand.
 */
export const FarRows = memo(function FarRows({ rows, heights, columnCount, wordsOf }: FarRowsProps) {
  const height = rows.reduce((sum, row) => sum + lineHeightOf(heights, row), 0);
  return (
    // The browser must not hold the view still by a box whose height changes while the grid scrolls.
    <tr data-rows={rows.length} data-far style={{ overflowAnchor: 'none' }}>
      <td colSpan={columnCount} className="p-0">
        <div
          style={{ height, lineHeight: `${height / rows.length}px`, contentVisibility: 'auto' }}
          className="overflow-clip whitespace-pre text-transparent"
        >
          {rows.map(wordsOf).join('\n')}
        </div>
      </td>
    </tr>
  );
}, isSame);

function isSame(one: FarRowsProps, other: FarRowsProps): boolean {
  return (
    one.wordsOf === other.wordsOf &&
    one.columnCount === other.columnCount &&
    one.rows.length === other.rows.length &&
    one.rows.every((row, place) => row === other.rows[place])
  );
}
