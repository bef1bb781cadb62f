import { FieldRowIdContext } from '@velmora/app-shared/custom-table/field-input/row-contexts';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { LeavingRowMark } from '@velmora/app-shared/table-view/leaving-row-mark';
import { holdsNoValue } from '@velmora/core/dataset/columns/grid-column';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { useShownRow } from '@velmora/hooks/custom-data/unsaved-rows/use-shown-rows';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { memo, type ReactNode } from 'react';
import { LINE_CLASS, SLACK_CELL_CLASS } from '../grid-looks';
import type { LineHandlers, LineLayout } from '../row-grid-props';
import type { ColumnPiece } from '../columns/use-near-columns';
import { LineCell } from './line-cell';
import { TickCell } from './tick-cell';
import { ValueCell } from './value-cell';

interface GridLineProps {
  row: CustomDataRow;
  layout: LineLayout;
  /** Changes while the grid is scrolled sideways, unlike the layout. */
  pieces: readonly ColumnPiece[];
  handlers: LineHandlers;
}

/** One row. It is rendered again only if the row changes, or what all lines share. */
export const GridLine = memo(function GridLine({ row, layout, pieces, handlers }: GridLineProps) {
  const shownRow = useShownRow(layout.cellSaves.unsaved, row);
  const firstValue = layout.columns.find((column) => !holdsNoValue(column));
  return (
    <FieldRowIdContext value={row.id}>
      <tr data-test="row-line" data-row-id={row.id} className={LINE_CLASS}>
        {pieces.map((piece) => {
          if ('far' in piece) return <FarCells key={`far ${piece.far[0]!.id}`} row={shownRow} {...piece} />;
          const { column } = piece;
          const cell = (children: ReactNode, className?: string) => (
            <LineCell
              key={column.id}
              columnId={column.id}
              look={layout.looks.get(column.id)?.line}
              className={className}
            >
              {children}
            </LineCell>
          );
          if (column.kind === 'tick') {
            const tick = (on: boolean, range: boolean) => handlers.onTickRow(row, on, { range });
            // A press with Shift would select the text between two lines.
            return cell(<TickCell ticks={layout.ticks} row={row} onTick={tick} />, 'select-none');
          }
          if (column.kind === 'open') {
            return cell(
              <IconButton
                label={GRID_WORDS.open}
                data-tip={GRID_WORDS.open}
                className="m-1 mb-0.75"
                onClick={() => handlers.onOpenRow(row)}
              >
                <Icon name="pencil" />
              </IconButton>,
            );
          }
          return cell(
            <>
              <ValueCell row={shownRow} column={column} layout={layout} handlers={handlers} />
              {column === firstValue && (
                <div className="relative">
                  <LeavingRowMark rowId={row.id} className="right-1 bottom-2" />
                </div>
              )}
            </>,
          );
        })}
        <td className={SLACK_CELL_CLASS} />
      </tr>
    </FieldRowIdContext>
  );
});

interface FarCellsProps extends Extract<ColumnPiece, { far: unknown }> {
  row: CustomDataRow;
}

/** Reserves the space of distant cells, with their text for the Find Bar. */
const FarCells = ({ row, far, wordsOf }: FarCellsProps) => (
  <td colSpan={far.length} className={SLACK_CELL_CLASS}>
    <div className="h-5 overflow-clip whitespace-pre text-transparent [content-visibility:auto]">
      {wordsOf(row)}
    </div>
  </td>
);
