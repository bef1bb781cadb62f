import type { CustomTable } from '../custom-table/table/custom-table';
import type { TableView } from './table-view';

/** The picked views that are still listed, in the order they were picked. */
export const pickedViewsOf = <View extends { id: string }>(
  pickedIds: readonly string[],
  views: readonly View[],
): View[] => pickedIds.flatMap((id) => views.find((view) => view.id === id) ?? []);

/** The views whose rows a page draws: the picked ones, or every listed view while none is picked. */
export const shownViewsOf = <View>(picked: readonly View[], views: readonly View[]): readonly View[] =>
  picked.length > 0 ? picked : views;

export const pickedTableOf = (
  view: Pick<TableView, 'custom_table_id'> | null | undefined,
  tables: readonly CustomTable[],
): CustomTable | null => tables.find(({ id }) => id === view?.custom_table_id) ?? null;

/** Shorter than the pick when a view went off the list, with its table or with the reader's right to it. */
export const idsStillListed = (pickedIds: readonly string[], views: readonly { id: string }[]): string[] =>
  pickedViewsOf(pickedIds, views).map(({ id }) => id);

/** A press on the tick box of a table or a view in a sidebar. */
export const toggleTableId = (pickedIds: readonly string[], id: string): string[] =>
  pickedIds.includes(id) ? pickedIds.filter((picked) => picked !== id) : [...pickedIds, id];
