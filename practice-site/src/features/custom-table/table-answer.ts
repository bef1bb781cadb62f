/*
 * Builds the answer that describes a table to one person: its fields, what the person may do with
 * it, and which views use which fields. Values that depend on other records, such as the order
 * number of a field or the reason why it is broken, are worked out for each answer. The views are
 * divided by whether the person may open them, so that a view they cannot open is reported without
 * its name. Rights come from tableRights for the table and from the rights of its own kind for
 * each view.
 */
import { fieldIdOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { rollupTargetAmong } from '@velmora/core/custom-table/field/rollup-target';
import { offersCalculation } from '@velmora/core/custom-table/field-editor/rollup-calculations';
import type { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import type { ReplyOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { placeFieldsOf } from '../../shared/permission/places';
import type { StoredView } from '../table-view/stored-view';
import { VIEW_RIGHTS } from '../table-view/view-rights';
import type { StoredTable } from './stored-table';
import { tableRights } from './table-rights';

export type TableReply = ReplyOf<typeof tableEndpoints.read>;

export const viewsOfTable = ({ tables }: Site, tableId: string): StoredView[] =>
  tables.tableViews.all().filter((view) => view.tableId === tableId);

/**
 * Every kind of view has its own set of rights, so the kind selects which one is asked.
 */
export const mayOpenView = (site: Site, personId: string, { kind, id }: StoredView): boolean =>
  VIEW_RIGHTS[kind].may(site, personId, id, 'view');

/** Whether the person has any right on the table. */
export const reachesTable = (site: Site, personId: string, tableId: string): boolean =>
  tableRights.may(site, personId, tableId, 'view');

/**
 * Does not check whether the person may see the table. The routes do that with reachesTable before
 * they call it.
 */
export function tableAnswer(site: Site, personId: string, table: StoredTable): TableReply {
  const may = (word: Parameters<typeof tableRights.may>[3]) =>
    tableRights.may(site, personId, table.id, word);
  const picking = viewsOfTable(site, table.id).map((view) => ({ view, picks: picksOf(view) }));
  // Gives the views that the person may open first and the others second. A view that uses no
  // field is in neither list.
  const [seen, unseen] = [true, false].map((isSeen) =>
    picking.filter(({ view, picks }) => picks.length > 0 && mayOpenView(site, personId, view) === isSeen),
  );

  // Picks in views that the person may open become one flat list with the id and name of the view.
  // For the others only the kind and the picks are given.
  return {
    id: table.id,
    name: table.name,
    ...placeFieldsOf(site, personId, table),
    fields: table.fields.map((field, sort_order) => ({
      ...field,
      options: field.options?.map((option) => ({ ...option })),
      sort_order,
      broken: brokenBecause(site, table, field),
    })),
    fields_above_content: table.fields_above_content,
    title_hidden: table.title_hidden,
    content_hidden: table.content_hidden,
    title_label: table.title_label,
    content_label: table.content_label,
    can_edit_table: may('edit'),
    can_edit_fields: may('edit_fields'),
    can_create_row: may('create_rows'),
    can_view_rows: may('view_rows'),
    can_create_views: may('create_views'),
    view_picks: seen!.flatMap(({ view, picks }) =>
      picks.map((pick) => ({ view_id: view.id, view_name: view.name, kind: view.kind, ...pick })),
    ),
    unseen_view_picks: unseen!.map(({ view, picks }) => ({ kind: view.kind, picks })),
    view_starting_list: may('create_views') ? VIEW_RIGHTS.dataset.newAddressFor(table.id) : null,
  };
}

/** The fields that a view's settings read, each with the name of the setting. */
function picksOf({ settings }: StoredView): { pick: string; field_id: number }[] {
  // Settings { calendar_field_id: 7, calendar_color_field_id: null } give one pick, for field 7. A
  // list of title picks gives one for each token that names a field, and tokens without a field id
  // are skipped.
  return Object.entries(settings).flatMap(([pick, value]) => {
    if (pick.endsWith('_field_id') && typeof value === 'number') return [{ pick, field_id: value }];
    if (!pick.endsWith('_title_picks')) return [];
    return (value as string[]).flatMap((token) => {
      const id = fieldIdOf(token);
      return id === null ? [] : [{ pick, field_id: id }];
    });
  });
}

/**
 * Follows what the field depends on, step by step, and returns the first reason that applies, or
 * null.
 */
function brokenBecause({ tables }: Site, table: StoredTable, field: CustomTableField): string | null {
  if (field.type === 'relation')
    return tables.customTables.get(field.relation_table_id ?? '') ? null : 'target_table_gone';
  // Other types answer with the stored reason, which saveFields sets to null whenever it saves the
  // field.
  if (field.type !== 'rollup') return field.broken;
  const relation = table.fields.find(({ id }) => id === field.rollup_relation_field_id);
  if (!relation) return 'relation_field_gone';
  const target = tables.customTables.get(relation.relation_table_id ?? '');
  if (!target) return 'target_table_gone';
  // A rollup that names no field to read uses the title of the linked rows.
  const read = rollupTargetAmong(target.fields, field.rollup_read_field ?? 'title');
  if (!read) return 'target_field_gone';
  return offersCalculation(read, field.rollup_calculation) ? null : 'calculation_unfit';
}
