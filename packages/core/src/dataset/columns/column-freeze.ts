import type { CustomTable } from '../../custom-table/table/custom-table';
import type { DatasetView } from '../../table-view/table-view';
import { columnOrderOf, tokenOf } from './column-order';
import type { ColumnSettingSave } from './column-settings';
import { columnToken, columnTokenById, type GridColumn } from './grid-column';

/** Where the frozen columns stand, the first at 0. */
export interface FrozenLayout {
  /** From a column's id to its distance from the left edge, in pixels. */
  offsets: Map<string, number>;
  /** The last frozen column. */
  boundary: string;
  width: number;
}

/** The most of the grid's width that frozen columns may take, so that the others can always be reached. */
export const FREEZE_MOST_SHARE = 0.5;

/**
 * The last frozen column. When the column that the view names is not drawn, it is the last drawn one before it in the
 * whole order.
 */
export function freezeAt(
  table: Pick<CustomTable, 'fields'>,
  view: Pick<DatasetView, 'column_order' | 'freeze_point'>,
  columns: readonly GridColumn[],
): string | null {
  if (view.freeze_point === null) return null;
  const order: string[] = columnOrderOf(table, view).map(tokenOf);
  const upToFreeze = order.slice(0, order.indexOf(view.freeze_point) + 1);
  return columns.findLast((column) => upToFreeze.includes(columnToken(column) ?? ''))?.id ?? null;
}

/** Also while the freeze is not drawn for lack of room, so that it can still be taken off. */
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

/** A box that is not laid out yet has the width 0, and draws no freeze. */
export const freezeFits = ({ width }: Pick<FrozenLayout, 'width'>, boxWidth: number): boolean =>
  width <= boxWidth * FREEZE_MOST_SHARE;

/** Turned off on any frozen column, the whole freeze goes. */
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
