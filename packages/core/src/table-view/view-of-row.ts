import { groupByPlace, type PlaceProject } from '../sharing/place-groups';
import type { TableView } from './table-view';

type Projects = readonly PlaceProject[];

/** The view in which a row of the table opens: the first one in the order of the sidebar. */
export function firstViewOfRow<View extends TableView>(
  tableId: string,
  views: readonly View[],
  projects: Projects,
): View | null {
  const ofTable = views.filter((view) => view.custom_table_id === tableId);
  return groupByPlace(ofTable, (view) => view.is_mine, projects).flatMap(({ rows }) => rows)[0] ?? null;
}

/** The view to use after the open row was moved to another table. */
export const viewOfMovedRow = <View extends TableView>(
  openView: View,
  tableId: string,
  views: readonly View[],
  projects: Projects,
): View | null =>
  openView.custom_table_id === tableId ? openView : firstViewOfRow(tableId, views, projects);

/** The view in which a link opens a row. The view in the link is only used if it belongs to the table of the row. */
export const viewOfLinkedRow = <View extends TableView>(
  tableId: string,
  viewId: string | null,
  views: readonly View[],
  projects: Projects,
): View | null =>
  views.find((view) => view.id === viewId && view.custom_table_id === tableId) ??
  firstViewOfRow(tableId, views, projects);
