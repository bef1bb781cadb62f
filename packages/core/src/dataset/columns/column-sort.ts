import { sortKeyOfField, sortKindOf, type SortKind } from '../../custom-table/row-order/sort-kind';
import type { SortDirection, SortLine } from '../../custom-table/row-order/sort-line';
import { TITLE_SORT_KEY } from '../../custom-table/row-order/sort-offers';
import { isPlainRecord } from '../../value/is-plain-record';
import type { GridColumn } from './grid-column';

type Column = Pick<GridColumn, 'kind' | 'field'>;

/** An older format in which the device stored the sort order. It had only one column. */
export interface RowOrderPick {
  columnId: string;
  direction: SortDirection;
}

/** Null for a column that cannot be sorted. */
export function sortKindOfColumn({ kind, field }: Column): SortKind | null {
  if (kind === 'title') return 'text';
  return field && sortKindOf(field);
}

const canOrderByColumn = (column: Column): boolean => sortKindOfColumn(column) !== null;

/** The key for sorting by the column. */
export function sortKeyOfColumn(column: Column): string | null {
  if (!canOrderByColumn(column)) return null;
  return column.field ? sortKeyOfField(column.field) : TITLE_SORT_KEY;
}

/** The sort direction of each sorted column, by column id. */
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

/** Reads a sort order that is stored in the older format. Null if it cannot be used with these columns. */
export function readRowOrder(raw: unknown, columns: readonly GridColumn[]): RowOrderPick | null {
  if (!isPlainRecord(raw)) return null;
  const { columnId, direction } = raw;
  const column = columns.find(({ id }) => id === columnId);
  if (!column || !canOrderByColumn(column)) return null;
  return direction === 'asc' || direction === 'desc' ? { columnId: column.id, direction } : null;
}

/** Converts the older format to the current one. */
export function olderOrderAsLine(
  { columnId, direction }: RowOrderPick,
  columns: readonly GridColumn[],
): SortLine | null {
  const column = columns.find(({ id }) => id === columnId);
  const key = column && sortKeyOfColumn(column);
  return key ? { key, direction } : null;
}
