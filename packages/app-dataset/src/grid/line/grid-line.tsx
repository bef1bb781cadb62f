/*
 * Draws one row of the grid as a `tr`, with a cell for each near column and one wide cell for each
 * run of distant columns. `GridLine` merges the unsaved changes into the row once and passes both
 * versions down: values are drawn from the merged row, while ticking and opening report the
 * original. `GridCell` then picks the content by the kind of column. Both are memoized, so
 * scrolling sideways renders the line again but leaves its unchanged cells alone.
 */
import { memo } from 'react';
import { FieldRowIdContext } from '@velmora/app-shared/custom-table/field-input/row-contexts';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { useShownRow } from '@velmora/hooks/custom-data/unsaved-rows/use-shown-rows';
import { useRowTicked, type RowSelectionStore } from '@velmora/hooks/dataset/bulk/row-selection-store';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import type { ColumnPiece } from '../columns/use-near-columns';
import { LINE_CLASS, SLACK_CELL_CLASS } from '../grid-looks';
import type { LineHandlers, LineLayout } from '../row-grid-props';
import { rowWordsOf } from '../row-words';
import { FarCells } from './far-cells';
import { LineCell } from './line-cell';
import { ValueCell } from './value-cell';

interface GridLineProps {
  row: CustomDataRow;
  /**
   * Compared by reference in `memo`, like `handlers`. A new object on each render would make every
   * line and cell render again.
   */
  layout: LineLayout;
  /** Changes while the grid is scrolled sideways, unlike the layout. */
  pieces: readonly ColumnPiece[];
  handlers: LineHandlers;
}

/** One row. It is rendered again only if the row changes, or what all lines share. */
export const GridLine = memo(function GridLine({ row, layout, pieces, handlers }: GridLineProps) {
  // Distant cells use this row for their words too, so the Find Bar finds text that is not saved
  // yet.
  const shownRow = useShownRow(layout.cellSaves.unsaved, row);
  return (
    <FieldRowIdContext value={row.id}>
      <tr data-test="row-line" data-row-id={row.id} className={LINE_CLASS}>
        {pieces.map((piece) =>
          'far' in piece ? (
            <FarCells
              key={`far ${piece.at}`}
              far={piece.far}
              className={SLACK_CELL_CLASS}
              wordsOf={(columns) => rowWordsOf(columns, shownRow)}
            />
          ) : (
            <GridCell
              key={piece.column.id}
              row={row}
              shownRow={shownRow}
              column={piece.column}
              layout={layout}
              handlers={handlers}
            />
          ),
        )}
        <td className={SLACK_CELL_CLASS} />
      </tr>
    </FieldRowIdContext>
  );
});

/**
 * Leaves out `pieces`, since they change during sideways scrolling and would defeat the `memo` of
 * each cell.
 */
interface GridCellProps extends Omit<GridLineProps, 'pieces'> {
  /** The row with its unsaved changes. */
  shownRow: CustomDataRow;
  column: GridColumn;
}

/** With `memo`, it is not rendered again when other columns come near the window. */
const GridCell = memo(function GridCell(props: GridCellProps) {
  const { row, shownRow, column, layout, handlers } = props;
  // A column without a look gets undefined, which `LineCell` accepts.
  const place = { columnId: column.id, look: layout.looks.get(column.id)?.line };
  if (column.kind === 'tick') {
    // The Shift key arrives as `range`. What a range covers is left to the handler, as a line
    // knows only its own row.
    const tick = (on: boolean, range: boolean) => handlers.onTickRow(row, on, { range });
    return (
      // A press with Shift would select the text between two lines.
      <LineCell {...place} className="select-none">
        <TickCell ticks={layout.ticks} row={row} onTick={tick} />
      </LineCell>
    );
  }
  if (column.kind === 'open') {
    return (
      <LineCell {...place}>
        <IconButton
          label={GRID_WORDS.open}
          data-tip={GRID_WORDS.open}
          className="m-1 mb-0.75"
          onClick={() => handlers.onOpenRow(row)}
        >
          <Icon name="pencil" />
        </IconButton>
      </LineCell>
    );
  }
  // Every other kind holds a value. It gets `shownRow`, so that an edit stays visible while it is
  // being saved.
  return (
    <LineCell {...place}>
      <ValueCell row={shownRow} column={column} layout={layout} handlers={handlers} />
    </LineCell>
  );
});

interface TickCellProps {
  ticks: RowSelectionStore;
  row: CustomDataRow;
  onTick: (on: boolean, isShiftHeld: boolean) => void;
}

export function TickCell({ ticks, row, onTick }: TickCellProps) {
  // The tick is read here and not in `GridLine`, so the line needs no prop that changes with the
  // selection. A click on a ticked row therefore sends `false`. `onClick` is used because its
  // event tells whether Shift is held.
  const isTicked = useRowTicked(ticks, row.id);
  return (
    <Checkbox
      data-test="row-tick"
      aria-label={BULK_WORDS.selectRow(row.title)}
      checked={isTicked}
      onClick={(event) => onTick(!isTicked, event.shiftKey)}
      className="m-2.5 mb-2.25"
    />
  );
}
