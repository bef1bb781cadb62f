import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { frozenColumnIds } from '@velmora/core/dataset/columns/column-freeze';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { CSSProperties } from 'react';
import { frozenLeft } from './columns/frozen-columns';

/** Every cell has its own right and bottom border, so that the borders of a frozen cell stay with it. */
const EDGES_CLASS = 'border-r border-b border-line p-0';

/** The least height of a line in pixels. */
export const LINE_HEIGHT = 36;

/** Cells have the background of their line, so that a frozen cell hides the cells that scroll below it. */
export const LINE_CLASS = `isolate ${APP_MAIN_BACKGROUND} has-[[data-test=row-tick][data-state=checked]]:bg-primary-wash`;
/**
 * The titles and the statistics cover the lines. With these margins, a focused control is scrolled out from under them.
 */
const IN_SIGHT_CLASS = '**:scroll-my-10';
export const BODY_CELL_CLASS = `${EDGES_CLASS} ${IN_SIGHT_CLASS} h-9 bg-inherit align-top`;
export const SLACK_CELL_CLASS = 'border-b border-line bg-inherit p-0';
export const SKELETON_CELL_CLASS = 'px-2.5 align-middle';

export const HEAD_CELL_CLASS = `group/head ${EDGES_CLASS} ${APP_LIST_BACKGROUND} sticky top-0 h-9 text-left font-normal text-muted`;
export const SLACK_HEAD_CLASS = `${APP_LIST_BACKGROUND} sticky top-0 z-2 border-b border-line p-0`;
export const DRAG_STRIP_CLASS =
  'absolute inset-y-0 -right-1 z-1 w-2 cursor-col-resize touch-none after:absolute after:inset-y-0 after:right-0.75 after:w-0.5 after:bg-transparent hover:after:bg-primary active:after:bg-primary';

export const FOOT_CELL_CLASS = `${APP_MAIN_BACKGROUND} h-9 truncate border-b border-line px-2.5 tabular-nums`;
export const STICKY_FOOT_CLASS = `${APP_LIST_BACKGROUND} sticky bottom-0 border-t border-b-0`;

/** The additional styles of a cell that depend on its column. */
export interface CellLook {
  className: string;
  style?: CSSProperties;
  'data-freeze-boundary'?: true;
}

/** The styles of a column's title, its cells and its statistic. */
export interface ColumnLooks {
  head: CellLook;
  line: CellLook;
  foot: CellLook;
}

export type CellLooks = ReadonlyMap<string, ColumnLooks>;

/** `lastFrozen` is the id of the last frozen column, or null if there is none. */
export function columnCellLooks(columns: readonly GridColumn[], lastFrozen: string | null): CellLooks {
  const frozen = frozenColumnIds(columns, lastFrozen);
  return new Map(
    columns.map((column) => {
      const { id } = column;
      const side = isRightAligned(column) ? 'text-right' : '';
      const place: Omit<CellLook, 'className'> = frozen.has(id)
        ? { style: { left: frozenLeft(id) }, ...(id === lastFrozen && { 'data-freeze-boundary': true }) }
        : {};
      // Frozen cells are above those that scroll, and titles and statistics are above both.
      const lookOf = (frozenClass: string, scrollingClass: string): CellLook => ({
        ...place,
        className: [side, frozen.has(id) ? `${FROZEN_CLASS} ${frozenClass}` : scrollingClass].join(' '),
      });
      return [
        id,
        {
          head: lookOf('z-3', 'z-2'),
          line: lookOf('z-1', lastFrozen === null ? '' : BESIDE_FROZEN_CLASS),
          foot: lookOf('z-3', 'z-2'),
        },
      ];
    }),
  );
}

/** With this margin, a focused control is scrolled out from under the frozen cells. */
const BESIDE_FROZEN_CLASS = '**:scroll-ml-(--frozen-width)';

const FROZEN_CLASS = 'sticky data-freeze-boundary:border-r-edge';

/** Numbers and their titles are aligned to the right. */
export const isRightAligned = ({ field }: GridColumn): boolean =>
  field?.type === 'number' && !field.is_multiple;
