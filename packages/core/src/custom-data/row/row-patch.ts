import type { CustomDataRow } from './custom-data-row';

/** A change of a row. */
export interface RowPatch extends Partial<Pick<CustomDataRow, 'title' | 'field_values' | 'pinned_at'>> {
  /** Whether the row leaves the list, for example because it is being archived. */
  leaves?: boolean;
}

const laidOver = new WeakMap<object, { patch: RowPatch; row: object }>();

/** The row with a change laid over it. The same row and change always give the same object. */
export function rowWith<Row extends RowPatch>(row: Row, patch: RowPatch | undefined): Row {
  if (!patch) return row;
  const known = laidOver.get(row);
  if (known?.patch === patch) return known.row as Row;
  const { field_values: values } = patch;
  const changed = { ...row, ...patch, ...(values && { field_values: { ...row.field_values, ...values } }) };
  laidOver.set(row, { patch, row: changed });
  return changed;
}
