import type { CustomTable } from '../custom-table/table/custom-table';
import { groupByPlace, type PlaceProject } from '../sharing/place-groups';
import type { TableView } from './table-view';

/** The picked views that are still in the list, in the order in which they were picked. */
export const pickedViewsOf = <View extends { id: string }>(
  pickedIds: readonly string[],
  views: readonly View[],
): View[] => pickedIds.flatMap((id) => views.find((view) => view.id === id) ?? []);

/** The views that the page shows: the picked ones, or all if none is picked. */
export const shownViewsOf = <View>(picked: readonly View[], views: readonly View[]): readonly View[] =>
  picked.length > 0 ? picked : views;

export const inSidebarOrder = <View extends Pick<TableView, 'project' | 'reader_is_member' | 'is_mine'>>(
  views: readonly View[],
  projects: readonly PlaceProject[],
): View[] => groupByPlace(views, (view) => view.is_mine, projects).flatMap(({ rows }) => rows);

export const pickedTableOf = (
  view: Pick<TableView, 'custom_table_id'> | null | undefined,
  tables: readonly CustomTable[],
): CustomTable | null => tables.find(({ id }) => id === view?.custom_table_id) ?? null;

/** The picked ids after a click on a check box in the sidebar. */
export const togglePickedId = (pickedIds: readonly string[], id: string): string[] =>
  pickedIds.includes(id) ? pickedIds.filter((picked) => picked !== id) : [...pickedIds, id];
