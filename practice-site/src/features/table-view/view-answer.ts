/*
 * Turns a stored view into the answer that one particular person gets. The stored settings are the
 * same for everybody, while the flags, words and addresses around them are worked out from that
 * person's rights on the view and on its table. Stored ids of people in the field layout are
 * replaced by person values on the way out, so the stored entries themselves stay free of names.
 */
import { CURRENT_USER } from '@velmora/core/custom-table/field-layout/card-settings';
import { fieldIdOf, type FieldLayoutEntry } from '@velmora/core/custom-table/field-layout/field-layout';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import type { TableView } from '@velmora/core/table-view/table-view';
import { VIEW_LIST_PATHS } from '@velmora/core/table-view/view-list-paths';
import type { Site } from '../../kit/site';
import { placeFieldsOf } from '../../shared/permission/places';
import { personValueOf } from '../custom-data/field-values';
import type { StoredTable } from '../custom-table/stored-table';
import { tableRights } from '../custom-table/table-rights';
import type { StoredView } from './stored-view';
import { VIEW_RIGHTS } from './view-rights';
import { VIEW_TEMPLATES } from './view-templates';
import { cardRightsOf } from './card-rights';

/**
 * The table is read without a check, so the caller must pass a view whose table exists. The
 * function does not refuse anybody: callers decide first whether the person may see the view.
 */
export function viewAnswer(site: Site, personId: string, view: StoredView): TableView {
  const { id, kind, tableId, ownerId, name, isPublic, slug, field_layout, settings } = view;
  const rights = VIEW_RIGHTS[kind];
  const table = site.tables.customTables.get(tableId)!;
  const cardRights = cardRightsOf(site, personId, view);
  const canEdit = rights.may(site, personId, id, 'edit');
  const canManage = rights.may(site, personId, id, 'manage');
  // Either right is enough. A person who may add or edit rows can still work in a view whose
  // settings are closed to them, so `read_only` is true only if this and `canEdit` are both false.
  const mayChangeRows = (['create_rows', 'edit_rows'] as const).some((word) =>
    tableRights.may(site, personId, tableId, word),
  );

  // Publishing takes two rights: managing the view and seeing the rows of its table. The settings
  // of the kind are spread last, so a setting that had the name of an earlier property would
  // replace it.
  return {
    kind,
    id,
    name,
    custom_table_id: tableId,
    ...placeFieldsOf(site, personId, { ownerId, projectId: table.projectId }),
    read_only: !canEdit && !mayChangeRows,
    can_edit: canEdit,
    can_delete: rights.may(site, personId, id, 'delete'),
    can_share: mayShareTemplate(site, personId, view),
    can_publish: canManage && tableRights.may(site, personId, tableId, 'view_rows'),
    can_manage: canManage,
    is_public: isPublic,
    shared_as_template: VIEW_TEMPLATES[kind].isShared(site, id),
    template_numbers: VIEW_TEMPLATES[kind].numbersOf(site, personId, id),
    template_source: VIEW_TEMPLATES[kind].sourceOf(site, personId, id),
    field_layout: field_layout?.map((entry) => entryWithNames(site, table, entry)) ?? null,
    field_words: cardRights.fields,
    option_words: cardRights.options,
    permissions: rights.addressFor(site, personId, id),
    field_permissions: canEdit ? `${VIEW_LIST_PATHS[kind]}/${id}/field-permissions` : null,
    ...(kind === 'calendar' && { slug }),
    ...settings,
  } as TableView;
}

/** A template publishes the fields of its table. A person who has shared one can always stop sharing it. */
export const mayShareTemplate = (site: Site, personId: string, { id, kind, ownerId, tableId }: StoredView) =>
  ownerId === personId &&
  (VIEW_TEMPLATES[kind].isShared(site, id) || tableRights.may(site, personId, tableId, 'edit_fields'));

/** Only the ids of people are stored. The names are added here, so that a form need not ask for them. */
function entryWithNames(site: Site, { fields }: StoredTable, entry: FieldLayoutEntry): FieldLayoutEntry {
  // Only fields of people hold ids that need a name. Other entries are handed back as they are.
  if (fields.find(({ id }) => id === fieldIdOf(entry.entry))?.type !== 'user') return entry;
  const { default_value: value, default_filter: filter, ...others } = entry;
  // CURRENT_USER stands for whoever looks at the view, so it is kept as a marker and not looked up
  // as a person.
  const named = (id: unknown) => (id === CURRENT_USER ? id : personValueOf(site, String(id)));
  // For a filter whose `any` is [CURRENT_USER, 'wu'], this gives the marker and the value of wu.
  // The marker is then left out of `people`, while `any` keeps both ids. A filter without such a
  // list gives an empty `people`.
  const picked = isPlainRecord(filter) && Array.isArray(filter.any) ? filter.any.map(named) : [];
  return {
    ...others,
    ...(value !== undefined && { default_value: Array.isArray(value) ? value.map(named) : named(value) }),
    ...(isPlainRecord(filter) && {
      default_filter: { ...filter, people: picked.filter((person) => person !== CURRENT_USER) },
    }),
  };
}
