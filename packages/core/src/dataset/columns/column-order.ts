import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import { fieldTokenOf, type FieldLayoutToken } from '../../custom-table/field-layout/field-layout';
import type { CustomTable } from '../../custom-table/table/custom-table';

export type ColumnOrderEntry = { kind: 'title' } | { kind: 'field'; field: CustomTableField };

/** Where a dragged column is dropped. */
export type ColumnDrop = { before: string } | { after: string };

interface Ordered {
  column_order: readonly string[];
}

export const tokenOf = (entry: ColumnOrderEntry): FieldLayoutToken =>
  entry.kind === 'title' ? 'title' : fieldTokenOf(entry.field.id);

/**
 * All columns of the table, shown or not. Follows the site's rule, because the saved order may lack columns or have
 * deleted ones. Missing columns are added at the end in the order in which they were made, except for 標題, which is
 * added at the start.
 */
export function columnOrderOf(table: Pick<CustomTable, 'fields'>, view: Ordered): ColumnOrderEntry[] {
  const title: ColumnOrderEntry = { kind: 'title' };
  const made = [...table.fields]
    .sort((one, other) => one.id - other.id)
    .map((field): ColumnOrderEntry => ({ kind: 'field', field }));
  const remaining = new Map<string, ColumnOrderEntry>(
    [title, ...made].map((entry) => [tokenOf(entry), entry]),
  );

  const ordered: ColumnOrderEntry[] = [];
  for (const token of view.column_order) {
    const entry = remaining.get(token);
    if (entry) ordered.push(entry);
    remaining.delete(token);
  }
  return remaining.delete('title')
    ? [title, ...ordered, ...remaining.values()]
    : [...ordered, ...remaining.values()];
}

/** The order of all columns after one was moved. Null if nothing changes. Hidden columns keep their place. */
export function columnOrderAfterMove(
  table: Pick<CustomTable, 'fields'>,
  view: Ordered,
  moved: string,
  drop: ColumnDrop,
): string[] | null {
  const order: string[] = columnOrderOf(table, view).map(tokenOf);
  const target = 'before' in drop ? drop.before : drop.after;
  if (moved === target || !order.includes(moved) || !order.includes(target)) return null;

  const next = order.filter((token) => token !== moved);
  next.splice(next.indexOf(target) + ('after' in drop ? 1 : 0), 0, moved);
  return next.every((token, place) => token === order[place]) ? null : next;
}
