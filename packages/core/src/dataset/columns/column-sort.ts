import { sortKeyOfField, sortKindOf, type SortKind } from '../../custom-table/row-order/sort-kind';
import type { SortDirection, SortLine } from '../../custom-table/row-order/sort-line';
import { TITLE_SORT_KEY } from '../../custom-table/row-order/sort-offers';
import { isPlainRecord } from '../../value/is-plain-record';
import type { GridColumn } from './grid-column';

type Column = Pick<GridColumn, 'kind' | 'field'>;

/** The order of the rows by one column, which the device kept before it kept Sort Lines. */
export interface RowOrderPick {
  columnId: string;
  direction: SortDirection;
}

/** Null for a column by which no row is ordered. */
export function sortKindOfColumn({ kind, field }: Column): SortKind | null {
  if (kind === 'title') return 'text';
  return field && sortKindOf(field);
}

export const canOrderByColumn = (column: Column): boolean => sortKindOfColumn(column) !== null;

/** The key of the column's Sort Line. */
export function sortKeyOfColumn(column: Column): string | null {
  if (!canOrderByColumn(column)) return null;
  return column.field ? sortKeyOfField(column.field) : TITLE_SORT_KEY;
}

/** By the column's id, the direction of each column that sorts. */
export function columnDirectionsOf(
  lines: readonly SortLine[],
  columns: readonly GridColumn[],
): Map<string, SortDirection> {
  const directions = new Map(lines.map(({ key, direction }) => [key, direction]));
  return new Map(
    columns.flatMap((column) => {
      const direction = directions.get(sortKeyOfColumn(column) ?? '');
      return direction ? [[column.id, direction] as const] : [];
    }),
  );
}

export function readRowOrder(raw: unknown, columns: readonly GridColumn[]): RowOrderPick | null {
  if (!isPlainRecord(raw)) return null;
  const { columnId, direction } = raw;
  const column = columns.find(({ id }) => id === columnId);
  if (!column || !canOrderByColumn(column)) return null;
  return direction === 'asc' || direction === 'desc' ? { columnId: column.id, direction } : null;
}

export function keptPickAsLine(
  { columnId, direction }: RowOrderPick,
  columns: readonly GridColumn[],
): SortLine | null {
  const column = columns.find(({ id }) => id === columnId);
  const key = column && sortKeyOfColumn(column);
  return key ? { key, direction } : null;
}
