import { groupByPlace, type PlaceProject, type PlaceRow } from './place-groups';

export interface PickerSection<Row> {
  key: string;
  /** Null for rows without a heading. */
  title: string | null;
  items: readonly Row[];
}

/**
 * The rows of a picker in the same groups as in the sidebars, without empty groups. If `projects` is missing, they form
 * one group.
 */
export function pickerSections<Row extends PlaceRow & { is_mine: boolean }>(
  rows: readonly Row[],
  projects?: readonly PlaceProject[] | null,
): PickerSection<Row>[] {
  if (!projects) return rows.length > 0 ? [{ key: 'all', title: null, items: rows }] : [];
  return groupByPlace(rows, (row) => row.is_mine, projects)
    .filter((group) => group.rows.length > 0)
    .map(({ key, title, rows: items }) => ({ key, title, items }));
}
