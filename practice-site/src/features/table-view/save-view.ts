import { SWITCH_WITHOUT_DEFAULT } from '@velmora/core/custom-table/field-layout/card-settings';
import { fieldIdOf, type FieldLayoutEntry } from '@velmora/core/custom-table/field-layout/field-layout';
import { inDrawnOrder } from '@velmora/core/custom-table/field-layout/in-drawn-order';
import { savedTokenOf } from '@velmora/core/custom-table/field-layout/sent-field-token';
import { tablePartShape } from '@velmora/core/custom-table/table/table-endpoints';
import { namesPeople } from '@velmora/core/permission/grantee-kinds';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import type { SentViewBody } from '@velmora/core/table-view/view-endpoints';
import * as v from 'valibot';
import { invalid, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { GRANTEE_KINDS } from '../../shared/permission/grantees';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { markChanged } from '../custom-data/change-marks';
import { saveTable } from '../custom-table/save-table';
import { enabledFieldsOf, type StoredTable } from '../custom-table/stored-table';
import type { StoredView } from './stored-view';
import { mayShareTemplate } from './view-answer';
import { VIEW_RIGHTS } from './view-rights';
import { VIEW_TEMPLATES } from './view-templates';

/** Saves the changes that a form sent for a view and its table. If one is refused, nothing of the request is saved. */
export function saveView(site: Site, personId: string, viewId: string, body: SentViewBody): StoredView {
  const { tableViews, customTables } = site.tables;
  const view = tableViews.get(viewId)!;
  const rights = VIEW_RIGHTS[view.kind];
  const { table, name, field_grants, option_grants, shared_as_template, owner_id, grants, ...shown } = body;
  rights.require(site, personId, viewId, 'view');

  // The table is saved first, because the settings of the view may name a new field.
  const places = table && saveTable(site, personId, view.tableId, parsedTable(table));
  const tableNow = customTables.get(view.tableId)!;
  const sentFields = places ?? tableNow.fields;

  if (name !== undefined || Object.keys(shown).length > 0) {
    rights.require(site, personId, viewId, 'edit');
    if (name?.trim() === '') throw invalid({ name: ['請輸入名稱。'] });
    const { field_layout: layout, ...settings } = shown;
    const now = tableViews.get(viewId)!;
    tableViews.patch(viewId, {
      ...(name !== undefined && { name: name.trim() }),
      ...(layout && {
        field_layout: savedLayout(layout, now.field_layout ?? [], sentFields, tableNow.fields),
      }),
      settings: { ...now.settings, ...savedSettings(settings, now, sentFields, tableNow) },
    });
  }
  if (field_grants ?? option_grants) {
    rights.require(site, personId, viewId, 'manage');
    const now = tableViews.get(viewId)!;
    const withLists = listsWith((list, held) => checkedList(site, view, list, held ?? []));
    const optionGrants = Object.entries(option_grants ?? {}).map(([fieldId, lists]) => [
      fieldId,
      withLists(now.optionGrants[fieldId] ?? {}, lists),
    ]);
    tableViews.patch(viewId, {
      fieldGrants: withLists(now.fieldGrants, field_grants ?? {}),
      optionGrants: { ...now.optionGrants, ...Object.fromEntries(optionGrants) },
    });
  }
  if (shared_as_template !== undefined) {
    if (!mayShareTemplate(site, personId, view)) throw refusal(403, NOT_ALLOWED);
    VIEW_TEMPLATES[view.kind].setShared(site, personId, viewId, shared_as_template);
  }
  rights.saveFields(site, personId, viewId, {
    ...(owner_id !== undefined && { owner_id }),
    ...(grants && { grants }),
  });
  // A calendar loses its date field when that field is deleted from the table. It needs a new one only when its own
  // settings are saved.
  const isSet = name !== undefined || Object.keys(shown).length > 0;
  if (view.kind === 'calendar' && isSet && !tableViews.get(viewId)!.settings.calendar_field_id)
    throw invalid({ calendar_field_id: ['請選擇行事曆欄位。'] });
  markChanged(site, view.tableId, 'views');
  return tableViews.get(viewId)!;
}

function parsedTable(given: Record<string, unknown>) {
  const parsed = v.safeParse(tablePartShape, given);
  if (!parsed.success) throw invalid({ table: parsed.issues.map(({ message }) => message) });
  return parsed.output;
}

type Fields = readonly { id: number }[];

/** An entry that the save does not name, such as that of a disabled field, stays where it stood. */
function savedLayout(
  sent: FieldLayoutEntry[],
  stored: FieldLayoutEntry[],
  places: Fields,
  fields: Fields,
): FieldLayoutEntry[] {
  const named = sent.flatMap((entry): FieldLayoutEntry[] => {
    if (entry['keeps_default_filter'] && !entry['default_filter'])
      throw invalid({ field_layout: [SWITCH_WITHOUT_DEFAULT] });
    const token = savedTokenOf(entry.entry, fields, places);
    return token ? [{ ...entry, entry: token as FieldLayoutEntry['entry'] }] : [];
  });
  const isNamed = ({ entry }: FieldLayoutEntry) => named.some((each) => each.entry === entry);
  const all = [
    ...stored.flatMap((entry) => named.find((each) => each.entry === entry.entry) ?? entry),
    ...named.filter(({ entry }) => !stored.some((each) => each.entry === entry)),
  ].filter((entry) => isNamed(entry) || savedTokenOf(entry.entry, fields) !== null);
  return inDrawnOrder(
    named.map(({ entry }) => entry),
    all,
    ({ entry }) => entry,
  );
}

/**
 * The sent settings refer to a new field by its index in the request. The stored ones contain its id. A column that the form does not show
 * stays as it is.
 */
function savedSettings(
  sent: Omit<SentViewBody, 'field_layout'>,
  view: StoredView,
  places: Fields,
  table: StoredTable,
): StoredView['settings'] {
  const isDrawn = (token: string) =>
    token === 'title'
      ? !table.title_hidden
      : enabledFieldsOf(table).some(({ id }) => id === fieldIdOf(token));
  const saved = Object.entries(sent).map(([key, value]) => {
    if (key.endsWith('_field_index'))
      return [key.replace(/_index$/, '_id'), places[(value as number | null) ?? -1]?.id ?? null];
    if (!Array.isArray(value)) return [key, value];
    const tokens = (value as string[]).flatMap((token) => savedTokenOf(token, table.fields, places) ?? []);
    const kept =
      key === 'hidden_columns' ? (view.settings.hidden_columns ?? []).filter((token) => !isDrawn(token)) : [];
    return [key, [...new Set([...tokens, ...kept])]];
  });
  return Object.fromEntries(saved);
}

/**
 * Adds the changed Grant Lists to the stored ones. Null removes a list: the card then follows its view again, and the
 * choice its field.
 */
const listsWith =
  (written: (list: SentGrant[], held: SentGrant[] | undefined) => SentGrant[]) =>
  (held: Record<string, SentGrant[]>, changed: Record<string, SentGrant[] | null>) => {
    const checked = Object.entries(changed).map(([key, list]) => [key, list && written(list, held[key])]);
    return Object.fromEntries(
      Object.entries({ ...held, ...Object.fromEntries(checked) }).filter(([, list]) => list),
    ) as Record<string, SentGrant[]>;
  };

/** The Grant List of a field or an option may only contain people, and no permissions but 檢視 and 編輯. */
function checkedList(site: Site, view: StoredView, list: SentGrant[], held: SentGrant[]): SentGrant[] {
  const { projectId } = site.tables.customTables.get(view.tableId)!;
  const isOffered = ({ kind, words }: SentGrant) =>
    GRANTEE_KINDS.some((each) => each.value === kind && namesPeople(each)) &&
    words.every((word) => word === VIEW.value || word === EDIT.value);
  if (!list.every(isOffered)) throw invalid({ field_grants: ['欄位權限只能給人，而且只有檢視和編輯。'] });
  return VIEW_RIGHTS[view.kind].lists.checked(site, list, { ownerId: view.ownerId, projectId }, held);
}
