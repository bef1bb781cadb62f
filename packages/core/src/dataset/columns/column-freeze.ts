import type { CustomTable } from '../../custom-table/table/custom-table';
import type { DatasetView } from '../../table-view/table-view';
import { columnOrderOf, tokenOf } from './column-order';
import type { ColumnSettingSave } from './column-settings';
import { columnToken, columnTokenById, type GridColumn } from './grid-column';

/** The positions of the frozen columns. The first one is at 0. */
export interface FrozenLayout {
  /** By column id, the distance from the left edge in pixels. */
  offsets: Map<string, number>;
  /** The id of the last frozen column. */
  boundary: string;
  width: number;
}

/** Frozen columns may take up at most this share of the grid's width, so that the others can still be reached. */
const FREEZE_MOST_SHARE = 0.5;

/**
 * The last frozen column. If the column in the view's settings is not shown, the last shown column before it is used.
 */
export function freezeAt(
  table: Pick<CustomTable, 'fields'>,
  view: Pick<DatasetView, 'column_order' | 'freeze_point'>,
  columns: readonly GridColumn[],
): string | null {
  if (view.freeze_point === null) return null;
  const order: string[] = columnOrderOf(table, view).map(tokenOf);
  const frozenTokens = order.slice(0, order.indexOf(view.freeze_point) + 1);
  return columns.findLast((column) => frozenTokens.includes(columnToken(column) ?? ''))?.id ?? null;
}

/** Includes columns whose freezing has no effect for lack of room, so that it can still be turned off. */
export const frozenColumnIds = (columns: readonly GridColumn[], freezeColumn: string | null): Set<string> =>
  new Set(frozenOf(columns, freezeColumn).map(({ id }) => id));

export function frozenLayout<Column extends { id: string }>(
  columns: readonly Column[],
  widthOf: (column: Column) => number,
  freezeColumn: string | null,
): FrozenLayout | null {
  const frozen = frozenOf(columns, freezeColumn);
  if (freezeColumn === null || frozen.length === 0) return null;
  const offsets = new Map<string, number>();
  let width = 0;
  for (const column of frozen) {
    offsets.set(column.id, width);
    width += widthOf(column);
  }
  return { offsets, boundary: freezeColumn, width };
}

/** Whether the frozen columns leave enough room for the others. False while the grid has no width yet. */
export const freezeFits = ({ width }: Pick<FrozenLayout, 'width'>, boxWidth: number): boolean =>
  width <= boxWidth * FREEZE_MOST_SHARE;

/** Turning the freezing off at any frozen column turns it off for all. */
export function freezeChange(
  columns: readonly GridColumn[],
  columnId: string,
  on: boolean,
): ColumnSettingSave | null {
  if (!on) return { change: { freeze_point: null } };
  const token = columnTokenById(columns, columnId);
  return token && { change: { freeze_point: token } };
}

const frozenOf = <Column extends { id: string }>(columns: readonly Column[], freezeColumn: string | null) =>
  columns.slice(0, columns.findIndex(({ id }) => id === freezeColumn) + 1);
