/*
 * Draws the row with the statistic of each column, from a map by column id. It follows the same
 * pieces as the lines above it, so a column without a statistic still gets an empty cell, and
 * distant ones share a cell that holds only their words.
 */
import { cn } from '@velmora/core/look/cn';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { StatisticLine } from '@velmora/core/dataset/statistics/statistic-line';
import type { ColumnPiece } from '../columns/use-near-columns';
import { FOOT_CELL_CLASS, STICKY_FOOT_CLASS, type CellLooks } from '../grid-looks';
import { FarCells } from './far-cells';

interface StatisticRowProps {
  pieces: readonly ColumnPiece[];
  line: StatisticLine;
  looks: CellLooks;
  /** If true, it is always visible at the bottom of the grid. */
  sticky?: boolean;
  'data-test': string;
}

/** The statistics of the columns. */
export function StatisticRow({
  pieces,
  line,
  looks,
  sticky = false,
  'data-test': testId,
}: StatisticRowProps) {
  const footClass = cn(FOOT_CELL_CLASS, sticky && STICKY_FOOT_CLASS);
  return (
    <tr data-test={testId}>
      {pieces.map((piece) => {
        if ('far' in piece) {
          // Columns without a statistic are skipped, so they leave no empty entry between the
          // tabs. Two figures become `label text`, a tab, and `label text`.
          const wordsOf = (columns: readonly GridColumn[]) =>
            columns
              .flatMap((column) => line.get(column.id) ?? [])
              .map(({ label, text }) => `${label} ${text}`)
              .join('\t');
          return <FarCells key={`far ${piece.at}`} far={piece.far} className={footClass} wordsOf={wordsOf} />;
        }
        const { id } = piece.column;
        // The class is taken out so that `cn` can merge it with `footClass`. The rest is spread on
        // the cell, and a missing look adds nothing.
        const { className, ...look } = looks.get(id)?.foot ?? {};
        const figure = line.get(id);
        return (
          <td
            key={id}
            {...look}
            data-test="statistic-cell"
            data-column={id}
            // A narrow column cuts off a long statistic, so it has a tooltip.
            data-tip={figure ? `${figure.label} ${figure.text}` : undefined}
            className={cn(footClass, className)}
          >
            {figure && (
              <>
                <span className="text-xs text-muted">{figure.label}</span> {figure.text}
              </>
            )}
          </td>
        );
      })}
      <td className={footClass} />
    </tr>
  );
}
