/*
 * Makes and removes views, and makes the tables that new views need. A table must be stored before
 * its view, because `addView` reads the project from it to choose the starting list. The Grant
 * List of a view is kept apart from its row, under the rights of its kind, so adding and removing
 * a view must deal with both.
 */
import { fieldIdOf, fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { fieldTypeTraits } from '@velmora/core/custom-table/field/field-type-traits';
import { tablePartShape } from '@velmora/core/custom-table/table/table-endpoints';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import type { Belonging } from '../../shared/permission/grantees';
import { markChanged } from '../custom-data/change-marks';
import { saveTable } from '../custom-table/save-table';
import { completeField, type StoredTable } from '../custom-table/stored-table';
import { tableRights } from '../custom-table/table-rights';
import type { StoredView } from './stored-view';
import { VIEW_RIGHTS } from './view-rights';
import { VIEW_TEMPLATES, type ViewTemplate } from './view-templates';

export type NewView = Pick<StoredView, 'kind' | 'tableId' | 'ownerId' | 'name'> & Partial<StoredView>;

/** Stores a view with the starting list of its place. It checks no rights. */
export function addView(site: Site, view: NewView): StoredView {
  const { projectId } = site.tables.customTables.get(view.tableId)!;
  // The given values come last and so replace the defaults, even the new id.
  const added = site.tables.tableViews.put({
    id: randomUUID(),
    isPublic: false,
    slug: null,
    field_layout: null,
    settings: {},
    fieldGrants: {},
    optionGrants: {},
    ...view,
  });
  const { lists } = VIEW_RIGHTS[view.kind];
  lists.set(site, added.id, lists.starting(site, { ownerId: view.ownerId, projectId }));
  markChanged(site, view.tableId, 'views');
  return added;
}

export function removeView(site: Site, id: string): void {
  // Both values are read before the row goes, because the steps after its removal still need them.
  const { kind, tableId } = site.tables.tableViews.get(id)!;
  site.tables.tableViews.remove(id);
  VIEW_RIGHTS[kind].lists.remove(site, id);
  VIEW_TEMPLATES[kind].remove(site, id);
  markChanged(site, tableId, 'views');
}

const newTableShape = v.object({
  ...tablePartShape.entries,
  name: v.string(),
  place: v.optional(v.string()),
});

/** Makes the table that a new view was sent with. */
export function makeTable(site: Site, personId: string, sent: Record<string, unknown>): StoredTable {
  const parsed = v.safeParse(newTableShape, sent);
  if (!parsed.success) throw invalid({ new_table: parsed.issues.map(({ message }) => message) });
  // The place is split off because `saveTable` takes only the part that describes the table. A
  // request without a place makes a private table.
  const { place = PRIVATE_PLACE, ...part } = parsed.output;
  const { id } = tableRights.create(site, personId, { place }, (belonging) =>
    addTable(site, { ...belonging, name: part.name }),
  );
  saveTable(site, personId, id, part);
  // The row is read again, since the one that `addTable` returned dates from before `saveTable`.
  return site.tables.customTables.get(id)!;
}

export const addTable = (
  { tables }: Site,
  table: Belonging & { name: string } & Partial<StoredTable>,
): StoredTable =>
  tables.customTables.put({
    id: randomUUID(),
    fields: [],
    title_hidden: false,
    content_hidden: false,
    title_label: null,
    content_label: null,
    ...table,
  });

/** Makes a view with a new table like that of the template. Fields that read other tables are left out. */
export function makeFromTemplate(
  site: Site,
  { table, view }: ViewTemplate,
  made: Belonging & Pick<StoredView, 'kind' | 'name'>,
): StoredView {
  const { kind, name, ownerId, projectId } = made;
  // The template's row is spread first, so that its id, owner, project and fields are all
  // replaced. The fields start empty because `completeField` needs the id of a stored table.
  const { id: tableId } = addTable(site, {
    ...table,
    name,
    ownerId,
    projectId,
    id: randomUUID(),
    fields: [],
  });
  // Each copy remembers the id it had in the template, from which the settings and the layout are
  // translated below.
  const copies = table.fields
    .filter(
      ({ type }) =>
        type !== 'relation' && (fieldTypeTraits(type).takesWrites || fieldTypeTraits(type).isSystem),
    )
    .map(({ id, ...field }) => ({
      from: id,
      to: completeField(site, tableId, field as Parameters<typeof completeField>[2]),
    }));
  site.tables.customTables.patch(tableId, { fields: copies.map(({ to }) => to) });

  const idOf = (from: unknown) => copies.find((copy) => copy.from === from)?.to.id ?? null;
  // Returns a list so that `flatMap` drops the token of a field that was not copied. If field 7
  // became 31, its token becomes that of 31; if 7 was a relation, the result is empty. Tokens
  // without a field id, such as 'title', stay.
  const tokenOf = (token: string): string[] => {
    const from = fieldIdOf(token);
    if (from === null) return [token];
    const to = idOf(from);
    return to === null ? [] : [fieldTokenOf(to)];
  };
  // The shape of a setting decides how it is translated. Keys that end in `_field_id` hold a bare
  // id, which would otherwise reach the last line and still point into the template's table.
  const settings = Object.entries(view.settings).map(([key, value]) => {
    if (key.endsWith('_field_id')) return [key, idOf(value)];
    if (Array.isArray(value)) return [key, (value as string[]).flatMap(tokenOf)];
    if (key === 'column_statistics')
      return [
        key,
        Object.fromEntries(
          Object.entries(value as object).flatMap(([token, kind]) =>
            tokenOf(token).map((each) => [each, kind]),
          ),
        ),
      ];
    // A string is taken for a card token, and becomes null if its field was not copied.
    return [key, typeof value === 'string' ? (tokenOf(value)[0] ?? null) : value];
  });
  // Grants, slug and publicity are not passed on, so the new view gets the defaults of `addView`.
  return addView(site, {
    kind,
    tableId,
    ownerId,
    name,
    settings: Object.fromEntries(settings),
    field_layout:
      view.field_layout?.flatMap((entry) =>
        tokenOf(entry.entry).map((token) => ({ ...entry, entry: token as typeof entry.entry })),
      ) ?? null,
  });
}
