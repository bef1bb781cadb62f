import { rowModalLayout, tokenOf } from '../custom-data/row/reader-row';
import { builtinNameOf } from '../custom-table/table/builtin-names';
import type { CustomTable } from '../custom-table/table/custom-table';
import { editsEntry } from '../custom-table/table/field-access';
import type { TableView } from './table-view';

type Tables = readonly CustomTable[];

/** The tables for which the person may make a view. */
export const viewSourceTables = (tables: Tables): CustomTable[] =>
  tables.filter(({ can_create_views }) => can_create_views);

/** The views in which the person can make a row. */
export const viewsTakingNewRows = <View extends TableView>(views: readonly View[], tables: Tables): View[] =>
  views.filter((view) => {
    const table = tableOf(view, tables);
    return !!table?.can_create_row && lockedRequiredCard(table, view) === null;
  });

/** Why no view can take a new row, if the reason is a required field that the person may not fill in. */
export function newRowBlockedBy(views: readonly TableView[], tables: Tables): string | null {
  const locked = views.flatMap((view) => {
    const table = tableOf(view, tables);
    return table?.can_create_row ? [lockedRequiredCard(table, view)] : [];
  });
  const [first = null] = locked;
  return first === null || locked.includes(null) ? null : `「${first}」必須填寫，而你沒有填寫它的權限。`;
}

/** The picked view if exactly one is picked and it can take a new row. Otherwise null, and the person must choose. */
export const pickedNewRowView = <View extends Pick<TableView, 'id'>>(
  viewsForNewRows: readonly View[],
  pickedIds: readonly string[],
): View | null =>
  pickedIds.length === 1 ? (viewsForNewRows.find(({ id }) => id === pickedIds[0]) ?? null) : null;

/** The tables to which 更換資料表 can move a row: those of the views that can take a new row. */
export const tablesOfferedBy = (viewsForNewRows: readonly TableView[], tables: Tables): CustomTable[] =>
  tables.filter(({ id }) => viewsForNewRows.some((view) => view.custom_table_id === id));

const tableOf = (view: TableView, tables: Tables) => tables.find(({ id }) => id === view.custom_table_id);

/** The name of a required field that the person may not fill in, so that no new row can be saved. */
function lockedRequiredCard(table: CustomTable, view: TableView): string | null {
  const { field_words: words, field_layout: fieldLayout } = view;
  const { layout } = rowModalLayout({ table, fieldLayout, row: words ? { field_access: words } : {} });
  const card = layout.find(
    (entry) => entry.settings?.required === true && !editsEntry(words, tokenOf(entry)),
  );
  if (!card) return null;
  if (card.kind === 'field') return card.field.name;
  return builtinNameOf(card.kind === 'title' ? 'title' : 'content', card.name);
}
