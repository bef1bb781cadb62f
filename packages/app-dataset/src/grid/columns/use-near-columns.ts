import { followView } from '@velmora/app-shared/layout/rows-near-view/follow-view';
import { isFocusOnItsWay, isInUse } from '@velmora/app-shared/layout/rows-near-view/row-in-use';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import { useEffectEvent, useLayoutEffect, useMemo, useState, type FocusEvent, type RefObject } from 'react';
import { widthOf } from './column-widths';

/** Cells must be rendered before they are this near to the window. */
const NEAR_PX = 400;
/** Cells are rendered up to this much farther than necessary, so that not every scroll renders some. */
const SPARE_PX = 400;
/** So many distant columns share one cell with their text. The Find Bar scrolls to its start, so it must not be wide. */
const RUN = 6;

/** One column whose cells are rendered, or several distant ones. `at` is the place of the first. */
export type ColumnPiece = { column: GridColumn; at: number } | { far: readonly GridColumn[]; at: number };

interface NearColumnsOptions {
  table: RefObject<HTMLElement | null>;
  columns: readonly GridColumn[];
  widths: GridWidths;
  /** Columns that are always rendered: those that are frozen, and those on which the height of a line depends. */
  kept: (column: GridColumn) => boolean;
}

interface Near {
  start: number;
  end: number;
  /** The ids of the columns in use. */
  used: readonly string[];
}

/**
 * Chooses the columns whose cells are rendered: those near the window, and those in use with the ones beside them. So
 * the next press of Tab finds its cell, also from the last column to the first.
 */
export function useNearColumns({ table, columns, widths, kept }: NearColumnsOptions) {
  const [near, setNear] = useState<Near>({ start: 0, end: 0, used: [] });

  const columnsWithin = (px: number) => {
    let right = table.current!.getBoundingClientRect().left;
    const ends = columns.map((column) => (right += widthOf(widths, column)));
    const start = ends.findIndex((end) => end > -px);
    const end = ends.findIndex((each) => each > window.innerWidth + px) + 1;
    return { start: start < 0 ? columns.length : start, end: end || columns.length };
  };
  const follow = useEffectEvent(() => {
    const needed = columnsWithin(NEAR_PX);
    if (needed.start >= near.start && needed.end <= near.end) return;
    const cellsOf = (id: string) =>
      table.current!.querySelectorAll(`:is(td, th)[data-column="${CSS.escape(id)}"]`);
    const used = near.used.filter((id) => isFocusOnItsWay() || [...cellsOf(id)].some(isInUse));
    setNear({ ...columnsWithin(NEAR_PX + SPARE_PX), used });
  });
  // oxlint-disable-next-line react/set-state-in-effect -- only a drawn table can be measured
  useLayoutEffect(() => follow(), [columns, widths]);
  useLayoutEffect(() => followView(() => follow()), []);

  const pieces = useMemo(() => {
    const used = near.used.map((usedId) => columns.findIndex(({ id }) => id === usedId));
    const isDrawn = (column: GridColumn, at: number) =>
      (at >= near.start && at < near.end) ||
      at === 0 ||
      at === columns.length - 1 ||
      used.some((place) => Math.abs(place - at) <= 1) ||
      kept(column);
    return piecesOf(columns, isDrawn);
  }, [columns, near, kept]);

  return {
    pieces,
    keepColumnInUse({ target }: FocusEvent): void {
      const id = target.closest<HTMLElement>(':is(td, th)[data-column]')?.dataset.column;
      if (id && !near.used.includes(id)) setNear({ ...near, used: [...near.used, id] });
    },
  };
}

function piecesOf(
  columns: readonly GridColumn[],
  isDrawn: (column: GridColumn, at: number) => boolean,
): ColumnPiece[] {
  const pieces: ({ column: GridColumn; at: number } | { far: GridColumn[]; at: number })[] = [];
  for (const [at, column] of columns.entries()) {
    const last = pieces.at(-1);
    if (isDrawn(column, at)) pieces.push({ column, at });
    // The runs begin at fixed places, so that most of them stay the same while the grid is scrolled.
    else if (last && 'far' in last && at % RUN !== 0) last.far.push(column);
    else pieces.push({ far: [column], at });
  }
  return pieces;
}
