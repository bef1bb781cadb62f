import { followView } from '@velmora/app-shared/layout/rows-near-view/follow-view';
import { isFocusOnItsWay, isInUse } from '@velmora/app-shared/layout/rows-near-view/row-in-use';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import {
  startTransition,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useState,
  type FocusEvent,
  type RefObject,
} from 'react';
import { flushSync } from 'react-dom';
import { widthOf } from './column-widths';
import type { ColumnEdges } from './use-column-edges';

/** Cells must be rendered before they are this near to the window. */
const NEAR_PX = 400;
/** Cells are rendered up to this much farther than necessary, so that not every scroll renders some. */
const SPARE_PX = 400;
/** The text of so many distant columns is one element. The Find Bar scrolls to its start, so it must not be wide. */
const RUN = 6;

/**
 * A rendered column, or the distant columns up to the next rendered one. `at` is the index of the first of
 * them.
 */
export type ColumnPiece = { column: GridColumn; at: number } | { far: readonly FarRun[]; at: number };

export interface FarRun {
  columns: readonly GridColumn[];
  width: number;
}

export interface NearColumns {
  pieces: readonly ColumnPiece[];
  piecesOfLine(rowId: string): readonly ColumnPiece[];
}

interface NearColumnsOptions {
  table: RefObject<HTMLElement | null>;
  columns: readonly GridColumn[];
  widths: GridWidths;
  edges: ColumnEdges;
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
 * Chooses the columns whose cells are rendered: those near the window, those in use, and the ones beside
 * these. So Tab finds the next title, even from the last column to the first.
 */
export function useNearColumns({ table, columns, widths, edges, kept }: NearColumnsOptions) {
  const [near, setNear] = useState<Near>({ start: 0, end: 0, used: [] });
  const [wholeLines, setWholeLines] = useState<readonly (string | undefined)[]>([]);

  const columnsWithin = (px: number) => {
    let right = table.current!.getBoundingClientRect().left;
    const drawn = edges.drag.store.getState().dragging ?? widths;
    const ends = columns.map((column) => (right += widthOf(drawn, column)));
    const start = ends.findIndex((end) => end > -px);
    const end = ends.findIndex((each) => each > window.innerWidth + px) + 1;
    return { start: start < 0 ? columns.length : start, end: end || columns.length };
  };
  const follow = useEffectEvent((px = NEAR_PX + SPARE_PX) => {
    const needed = columnsWithin(NEAR_PX);
    if (needed.start >= near.start && needed.end <= near.end) return;
    const cellsOf = (id: string) =>
      table.current!.querySelectorAll(`:is(td, th)[data-column="${CSS.escape(id)}"]`);
    const used = near.used.filter((id) => isFocusOnItsWay() || [...cellsOf(id)].some(isInUse));
    setNear({ ...columnsWithin(px), used });
  });
  // The table first appears with the columns in the window. The others follow in short steps.
  const followFirst = useEffectEvent(() => follow(near.end === 0 ? 0 : undefined));
  // oxlint-disable-next-line react/set-state-in-effect -- only a drawn table can be measured
  useLayoutEffect(() => followFirst(), [columns, widths]);
  useEffect(() => startTransition(() => follow()), [columns, widths]);
  useLayoutEffect(() => followView(() => follow()), []);
  useLayoutEffect(() => edges.drag.store.subscribe(() => follow()), [edges]);

  // Before Tab moves the focus, all cells of its line are rendered, and those of the line above, to which
  // Shift+Tab may lead. From above the first line, Shift+Tab may lead to the last one. Only the browser knows
  // which cell is next, because each row has its own permissions.
  usePageKeys(
    ({ key }) => {
      if (key !== 'Tab') return;
      const lines = [...table.current!.querySelectorAll<HTMLElement>('tr[data-row-id]')];
      const isBeforeFocus = (line: HTMLElement) =>
        line.compareDocumentPosition(document.activeElement!) & Node.DOCUMENT_POSITION_FOLLOWING;
      const at = lines.findLastIndex(isBeforeFocus);
      const ids = [lines.at(at - 1), lines.at(at)].map((line) => line?.dataset.rowId);
      if (ids.some((id) => !wholeLines.includes(id))) flushSync(() => setWholeLines(ids));
    },
    { capture: true },
  );

  const pieces = useMemo(() => {
    const used = near.used.map((usedId) => columns.findIndex(({ id }) => id === usedId));
    const isDrawn = (column: GridColumn, at: number) =>
      (at >= near.start && at < near.end) ||
      at === 0 ||
      at === columns.length - 1 ||
      used.some((place) => Math.abs(place - at) <= 1) ||
      kept(column);
    return piecesOf(columns, isDrawn, (column) => widthOf(widths, column));
  }, [columns, widths, near, kept]);

  const nearColumns = useMemo<NearColumns>(() => {
    const all = columns.map((column, at) => ({ column, at }));
    return { pieces, piecesOfLine: (rowId) => (wholeLines.includes(rowId) ? all : pieces) };
  }, [columns, pieces, wholeLines]);

  return {
    near: nearColumns,
    keepColumnInUse({ target }: FocusEvent): void {
      const id = target.closest<HTMLElement>(':is(td, th)[data-column]')?.dataset.column;
      if (id && !near.used.includes(id)) setNear({ ...near, used: [...near.used, id] });
    },
  };
}

function piecesOf(
  columns: readonly GridColumn[],
  isDrawn: (column: GridColumn, at: number) => boolean,
  width: (column: GridColumn) => number,
): ColumnPiece[] {
  const pieces: ColumnPiece[] = [];
  let far: { columns: GridColumn[]; width: number }[] = [];
  for (const [at, column] of columns.entries()) {
    if (isDrawn(column, at)) {
      pieces.push({ column, at });
      far = [];
      continue;
    }
    if (far.length === 0) pieces.push({ far, at });
    // The runs begin at fixed places, so that most of them stay the same while the grid is scrolled.
    if (far.length === 0 || at % RUN === 0) far.push({ columns: [], width: 0 });
    const run = far.at(-1)!;
    run.columns.push(column);
    run.width += width(column);
  }
  return pieces;
}
