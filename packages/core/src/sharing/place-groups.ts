import { noneWords } from '../async/read';
import { compareNames } from '../text/compare-names';

export const PRIVATE_PLACE_LABEL = '私人';

/** Shown in an empty group of a sidebar. */
export const PLACE_GROUP_EMPTY_WORDS = noneWords('（沒有）');

export interface PlaceProject {
  id: string;
  name: string;
}

/** An item that may belong to a project. */
export interface PlaceRow {
  project: PlaceProject | null;
  reader_is_member: boolean;
}

export interface PlaceGroup<Row> {
  key: string;
  kind: 'project' | 'shared' | 'private';
  title: string;
  rows: Row[];
}

/**
 * The groups of a sidebar: the person's projects, then 分享, then 私人. Projects and 私人 are included even if they are
 * empty, because items can be added there.
 */
export function groupByPlace<Row extends PlaceRow>(
  rows: readonly Row[],
  isMine: (row: Row) => boolean,
  projects: readonly PlaceProject[],
): PlaceGroup<Row>[] {
  const projectGroups = projects
    .toSorted((one, other) => compareNames(one.name, other.name) || one.id.localeCompare(other.id))
    .map(({ id, name }): PlaceGroup<Row> => ({
      key: projectKeyOf(id),
      kind: 'project',
      title: name,
      rows: [],
    }));
  const shared: PlaceGroup<Row> = { key: 'shared', kind: 'shared', title: '分享', rows: [] };
  const own: PlaceGroup<Row> = { key: 'private', kind: 'private', title: PRIVATE_PLACE_LABEL, rows: [] };

  const byKey = new Map([...projectGroups, own].map((group) => [group.key, group]));
  // A row whose project is not listed is shown in 分享, so that it never disappears.
  for (const row of rows) (byKey.get(placeGroupKeyOf(row, isMine)) ?? shared).rows.push(row);

  return [...projectGroups, ...(shared.rows.length > 0 ? [shared] : []), own];
}

export function placeGroupKeyOf<Row extends PlaceRow>(row: Row, isMine: (row: Row) => boolean): string {
  if (row.project) return row.reader_is_member ? projectKeyOf(row.project.id) : 'shared';
  return isMine(row) ? 'private' : 'shared';
}

export const projectKeyOf = (projectId: string) => `project:${projectId}`;

/** The key under which the device stores whether a group is collapsed. */
export const placeGroupFoldKey = (prefix: string, groupKey: string) => `${prefix}${groupKey}Collapsed`;

/** The `prefix` for `placeGroupFoldKey` in the sidebar of a page with table views. */
export const tableFoldPrefix = (page: string) => `${page}:tables:`;
