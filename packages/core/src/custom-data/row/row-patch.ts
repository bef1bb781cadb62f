import type { CustomDataRow, FieldValues } from './custom-data-row';

/** A change of a row. */
export interface RowPatch extends Partial<
  Pick<CustomDataRow, 'title' | 'field_values' | 'pinned_at' | 'board_titles'>
> {
  /** Whether the row leaves its list, for example because it is being archived. */
  leaves?: boolean;
  /** What the changed fields contained before. The site still has it. */
  former?: FieldValues;
  /** The Row Group into which the person has dragged the row. */
  movedTo?: { fieldId: number; token: string };
}

/** By row id. */
export type RowPatches = ReadonlyMap<string, RowPatch>;

/**
 * The results of `rowWith`, by row and change. A row may have several at a time, because its dialog applies another
 * change than the list behind it.
 */
const laidOver = new WeakMap<object, WeakMap<RowPatch, object>>();

/** The row with a change laid over it. The same row and change always give the same object. */
export function rowWith<Row extends RowPatch>(row: Row, patch: RowPatch | undefined): Row {
  if (!patch) return row;
  let known = laidOver.get(row);
  if (!known) laidOver.set(row, (known = new WeakMap()));
  const before = known.get(patch);
  if (before) return before as Row;
  const { title, field_values: values, former } = patch;
  const { board_titles: cardTitles } = row;
  const changed = {
    ...row,
    ...patch,
    ...(values && { field_values: { ...row.field_values, ...values } }),
    ...(former && { former: { ...former, ...row.former } }),
    ...(cardTitles && title !== undefined && { board_titles: retitled(cardTitles, row.title, title) }),
  };
  known.set(patch, changed);
  return changed;
}

/** Cards that show only the title get the new one. Those that also show fields are put together by the site. */
const retitled = (
  titles: Record<string, string | null>,
  before: string | null | undefined,
  title: string | null,
) =>
  Object.fromEntries(
    Object.entries(titles).map(([view, shown]) => [view, (shown ?? '') === (before ?? '') ? title : shown]),
  );
