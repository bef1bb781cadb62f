import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { memo } from 'react';

/** The assumed height of a line that was not rendered yet. */
const LEAST_LINE_HEIGHT = 36;

/** The last heights of the lines, by the ids of their rows. */
export type LineHeights = ReadonlyMap<string, number>;

export const lineHeightOf = (heights: LineHeights, { id }: CustomDataRow): number =>
  heights.get(id) ?? LEAST_LINE_HEIGHT;

interface FarRowsProps {
  rows: readonly CustomDataRow[];
  /** This map is updated whenever lines are measured, and read when the rows leave the view. */
  heights: LineHeights;
  columnCount: number;
  wordsOf: (row: CustomDataRow) => string;
}

/**
 * Reserves the space of rows that are far from the view. It contains their text, which the browser neither lays out nor
 * paints, so that the Find Bar can find them and scroll near their position.
 */
export const FarRows = memo(function FarRows({ rows, heights, columnCount, wordsOf }: FarRowsProps) {
  const height = rows.reduce((sum, row) => sum + lineHeightOf(heights, row), 0);
  return (
    // The browser must not anchor the scroll position to an element whose height changes while the grid scrolls.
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
