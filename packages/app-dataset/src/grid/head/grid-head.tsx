/*
 * Draws the line of titles from a list of pieces, in which a piece is either one column or a run
 * of far columns that share a filler cell. Columns with values get the full title cell with its
 * sorting, menu and dragging, and the others get a plain one. The select-all checkbox subscribes
 * to the selection store itself, so ticking a row does not make the whole head render. A slack
 * cell at the end accepts columns dropped behind the last one.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { holdsNoValue, type GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { canSelectAll, selectAllState } from '@velmora/core/dataset/selection/row-selection';
import { cn } from '@velmora/core/look/cn';
import type { RowSelectionStore } from '@velmora/hooks/dataset/bulk/row-selection-store';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import type { ColumnPiece } from '../columns/use-near-columns';
import { HEAD_CELL_CLASS, SLACK_HEAD_CLASS, type CellLook, type CellLooks } from '../grid-looks';
import { FarCells } from '../line/far-cells';
import { HeadCell, type HeadCellProps } from './head-cell';

interface GridHeadProps extends Pick<
  HeadCellProps,
  'sort' | 'menus' | 'edges' | 'drag' | 'canMove' | 'handlers'
> {
  /**
   * Must count columns and not pieces, because it is the `length` that goes with each column's
   * index. With 12 columns of which 5 share one far piece, there are 8 pieces but the count is 12.
   */
  columnCount: number;
  pieces: readonly ColumnPiece[];
  looks: CellLooks;
  ticks: RowSelectionStore;
}

export function GridHead({ columnCount, pieces, looks, ticks, ...shared }: GridHeadProps) {
  return (
    <thead>
      <tr>
        {pieces.map((piece) => {
          // The prefix in the key keeps a far piece at position 3 apart from a column whose id is
          // "3". The titles in the run are joined by tabs into one text.
          if ('far' in piece) {
            return (
              <FarCells
                key={`far ${piece.at}`}
                far={piece.far}
                className={SLACK_HEAD_CLASS}
                wordsOf={(columns) => columns.map(({ label }) => label).join('\t')}
              />
            );
          }
          const { column, at } = piece;
          const props = { column, look: looks.get(column.id)?.head };
          if (!holdsNoValue(column)) {
            return <HeadCell key={column.id} {...shared} {...props} index={at} length={columnCount} />;
          }
          // For a column other than the tick column the child is `false`, which makes the cell
          // below choose `td` over `th`.
          return (
            <ValuelessHeadCell key={column.id} {...props}>
              {column.kind === 'tick' && <SelectAllCheckbox ticks={ticks} />}
            </ValuelessHeadCell>
          );
        })}
        <td
          onDragOver={(event) => shared.drag.overEnd(event, columnCount)}
          onDrop={shared.drag.drop}
          data-test="column-slack"
          className={SLACK_HEAD_CLASS}
        />
      </tr>
    </thead>
  );
}

interface ValuelessHeadCellProps {
  column: GridColumn;
  look: CellLook | undefined;
  children: ReactNode;
}

/**
 * The title cell of the checkboxes and of the buttons that open a row. It has no menu, and the rows cannot be sorted by
 * it.
 */
function ValuelessHeadCell({ column, look, children }: ValuelessHeadCellProps) {
  // Screen readers would read a `th` without text as an empty title.
  const Cell = children ? 'th' : 'td';
  // The look is spread first, so that the `className` after it merges the look's class with the
  // common one and is not replaced by it.
  return (
    <Cell
      {...look}
      data-test="column-head"
      data-column={column.id}
      className={cn(HEAD_CELL_CLASS, look?.className)}
    >
      {children}
    </Cell>
  );
}

const CHECKED = { all: true, mixed: 'mixed', empty: false } as const;

/** Selects every row that matches, even if it is not read yet. */
export function SelectAllCheckbox({ ticks }: { ticks: RowSelectionStore }) {
  // The selector returns a plain word, so the checkbox renders only when that word changes.
  // Ticking one more row while the state stays 'mixed' causes no render.
  const state = useStore(ticks, ({ selection, rowCount }) => selectAllState(selection, rowCount));
  // Depends on the row count alone, not on what is selected.
  const isOpen = useStore(ticks, ({ rowCount }) => canSelectAll(rowCount));
  // The value that the checkbox reports is ignored. `toggleAll` decides from the current state of
  // the store, read at the press.
  return (
    <Checkbox
      data-test="title-tick"
      aria-label={BULK_WORDS.selectAll}
      checked={CHECKED[state]}
      disabled={!isOpen}
      onCheckedChange={() => ticks.getState().toggleAll()}
      className="m-2.5 mb-2.25"
    />
  );
}
