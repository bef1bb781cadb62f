/*
 * Draws placeholder rows from the same pieces and looks as the real lines, so that the columns
 * stay in place when the rows arrive. Distant columns become one empty cell without words, and
 * columns that hold no value get no bar.
 */
import { holdsNoValue } from '@velmora/core/dataset/columns/grid-column';
import { SkeletonBar } from '@velmora/ui/status/skeleton';
import type { ColumnPiece } from '../columns/use-near-columns';
import { LINE_CLASS, SKELETON_CELL_CLASS, SLACK_CELL_CLASS, type CellLooks } from '../grid-looks';
import { FarCells } from './far-cells';
import { LineCell } from './line-cell';

export const FIRST_SKELETON_LINE_COUNT = 4;
export const BATCH_SKELETON_LINE_COUNT = 3;

interface SkeletonLinesProps {
  pieces: readonly ColumnPiece[];
  looks: CellLooks;
  count: number;
  'data-test': string;
}

/** Placeholders for rows that are being read. */
export function SkeletonLines({ pieces, looks, count, 'data-test': testId }: SkeletonLinesProps) {
  return Array.from({ length: count }, (_, line) => (
    <tr key={line} data-test={testId} className={LINE_CLASS}>
      {pieces.map((piece) =>
        'far' in piece ? (
          <FarCells key={`far ${piece.at}`} far={piece.far} className={SLACK_CELL_CLASS} />
        ) : (
          <LineCell
            key={piece.column.id}
            columnId={piece.column.id}
            look={looks.get(piece.column.id)?.line}
            className={SKELETON_CELL_CLASS}
          >
            {!holdsNoValue(piece.column) && <SkeletonBar at={line * pieces.length + piece.at} />}
          </LineCell>
        ),
      )}
      <td className={SLACK_CELL_CLASS} />
    </tr>
  ));
}
