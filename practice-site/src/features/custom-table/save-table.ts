/*
 * Applies what a form sent for one table: its name, its layout and its list of fields. The sent
 * list replaces the stored one, so old and new fields are matched by id: values of missing fields
 * are deleted, and values and view defaults of changed ones are converted. Only once the new list
 * is stored are twins added to or deleted from linked tables, because that step looks up and
 * patches the stored field. View settings that name a field which no longer fits are then reset.
 * Formulas come last, so that they are updated and checked against the new fields.
 */
import { fieldIdOf, type FieldLayoutEntry } from '@velmora/core/custom-table/field-layout/field-layout';
import { fittingDefault } from '@velmora/core/custom-table/field-layout/fitting-default';
import { retypedDefault } from '@velmora/core/custom-table/field-layout/retyped-default';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { relationPairNote } from '@velmora/core/custom-table/field-editor/relation-panel';
import { fieldTypeTraits } from '@velmora/core/custom-table/field/field-type-traits';
import type { SentField, TablePart } from '@velmora/core/custom-table/table/table-endpoints';
import { isFilledText } from '@velmora/core/text/is-filled-text';
import { found, invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { markChanged } from '../custom-data/change-marks';
import { readValue } from '../custom-data/field-values';
import { createFormulaPlans } from '../custom-data/formula/formula-plans';
import { readsOfFormulas, updateFormulas } from '../custom-data/formula/update-formulas';
import { rowsOfTable } from '../custom-data/stored-row';
import { setItems, writeItems } from '../custom-data/write-values';
import type { StoredView } from '../table-view/stored-view';
import { convertedItems } from './convert-items';
import { addPairedField } from './field-pairs';
import { completeField, pairedFieldOf, patchField, type NewField } from './stored-table';
import { reachesTable, viewsOfTable } from './table-answer';
import { tableRights } from './table-rights';

/**
 * Saves the changes that a form sent for a table. If one is refused, nothing of the request is saved. Returns the fields in
 * the order of the request, because the view's settings refer to a new field by its index there.
 */
export function saveTable(
  site: Site,
  personId: string,
  tableId: string,
  { name, fields, ...layout }: TablePart,
): CustomTableField[] {
  // The fields as they were before any change. checkFormulas compares with them, and they are the
  // answer when the request contains no fields.
  const { fields: before } = found(site.tables.customTables.get(tableId));
  if (name !== undefined) {
    // The right 'edit' includes 'edit_fields' but not the reverse, so a person who may only change
    // fields is refused as soon as the request contains a name, even the same one.
    tableRights.require(site, personId, tableId, 'edit');
    if (!isFilledText(name.trim())) throw invalid({ name: ['請輸入資料表名稱。'] });
    site.tables.customTables.patch(tableId, { name: name.trim() });
  }
  // An empty list of fields is still a list: it passes this test, and saveFields then removes
  // every field. Without a list, a single layout setting is enough.
  if (fields ?? Object.keys(layout).length > 0) {
    tableRights.require(site, personId, tableId, 'edit_fields');
    site.tables.customTables.patch(tableId, layout);
  }
  // Has to be taken before saveFields replaces the stored fields, because updateFormulas needs it
  // from before the change.
  const reads = readsOfFormulas(site);
  const saved = fields && saveFields(site, personId, tableId, fields);
  if (saved) {
    updateFormulas(site, reads);
    checkFormulas(site, saved, before);
  }
  markChanged(site, tableId, 'fields', 'rows', 'views');
  return saved ?? before;
}

/** A field that the list no longer contains is deleted with its values. */
function saveFields(site: Site, personId: string, tableId: string, sent: SentField[]): CustomTableField[] {
  const { fields: before } = found(site.tables.customTables.get(tableId));
  // Fields that are or were relations wait here until the new list is stored. A relation that
  // became another type is included, because its twin still has to go.
  const pairs: { field: CustomTableField; was: CustomTableField | undefined }[] = [];

  // The index of a rollup's relation is left out here and resolved below, because that relation
  // may be new and get its id only in this pass.
  const fields = sent.map(({ rollup_relation_field_index: _index, ...each }, at): CustomTableField => {
    const was = before.find((field) => field.id === each.id);
    // A sent id must belong to a stored field. Otherwise the entry would be stored under the
    // unknown id, because completeField keeps an id that it is given.
    if (each.id !== undefined && !was)
      throw invalid({ [`fields.${at}.id`]: [`「${each.name}」已經被移除，請把它從欄位裡移除。`] });
    const given = each as NewField;
    checkField(site, personId, given, was, at);
    const field = completeField(site, tableId, {
      ...given,
      name: given.name.trim(),
      // The site itself works out the following values.
      broken: null,
      relation_pair_field_id: was && hasSameTypeAndTarget(was, given) ? was.relation_pair_field_id : null,
      formula_result_type: null,
      formula_list_of: null,
    });
    if (field.type === 'relation' || was?.type === 'relation') pairs.push({ field, was });
    return field;
  });
  // If entry 0 is a new relation that got id 12 and entry 1 is a rollup with index 0, then entry 1
  // now gets 12 as its relation. An index outside the list gives null.
  for (const [at, { rollup_relation_field_index: index }] of sent.entries())
    if (index !== undefined) fields[at]!.rollup_relation_field_id = fields[index]?.id ?? null;

  // Goes through the old fields, because a new one has no values or defaults to convert.
  for (const was of before) {
    const field = fields.find(({ id }) => id === was.id);
    if (!field) removeField(site, tableId, was);
    else {
      convertValues(site, tableId, was, field);
      convertDefaults(site, tableId, was, field);
    }
  }
  // Must come before updatePairedField, which finds the field in the stored table and writes the
  // id of its twin there.
  site.tables.customTables.patch(tableId, { fields });
  for (const { field, was } of pairs) updatePairedField(site, tableId, field, was);
  for (const view of viewsOfTable(site, tableId)) clearPicks(site, view, fields);
  return fields;
}

/**
 * Refuses a field that cannot be saved as sent. The index of the field in the request is part of
 * the error key, so that the form can show the message at the right field.
 */
function checkField(
  site: Site,
  personId: string,
  field: NewField,
  was: CustomTableField | undefined,
  at: number,
): void {
  const names = field.options?.map(({ name }) => name.trim()) ?? [];
  if (field.name.trim() === '') throw invalid({ [`fields.${at}.name`]: ['請輸入欄位名稱。'] });
  // Names are compared after trimming, so "A" and "A " count as two equal names: the set has 1
  // entry for 2 options, and the save is refused.
  if (new Set(names).size < names.length || names.includes(''))
    throw invalid({ [`fields.${at}.options`]: ['選項必須有名稱，而且不能重複。'] });
  // Another type or target deletes the old twin together with its values, so the right is needed
  // in the table that was linked until now. If that table is gone, there is nothing to protect.
  const losesTwin = was?.relation_pair_field_id && !hasSameTypeAndTarget(was, field);
  if (losesTwin && site.tables.customTables.get(was.relation_table_id ?? ''))
    requireTwinRight(site, personId, was.relation_table_id!, at);
  if (field.type !== 'relation') return;

  const targetId = field.relation_table_id ?? '';
  const target = site.tables.customTables.get(targetId);
  const linkedBefore = was?.type === 'relation' ? was : undefined;
  // A saved field may link a table that was deleted, or that this person cannot open.
  const isNewLink = linkedBefore?.relation_table_id !== field.relation_table_id;
  if (isNewLink && (!target || !tableRights.may(site, personId, targetId, 'view')))
    throw invalid({ [`fields.${at}.relation_table_id`]: ['請選擇目標資料表。'] });
  // Compared as booleans, so that a missing switch equals one that is off. If a paired field moves
  // from table A to table B, the right is needed in A by the check above and in B by the one
  // below.
  const isPairSwitched = !!field.relation_pair !== !!linkedBefore?.relation_pair;
  if (target && (isPairSwitched || (field.relation_pair && isNewLink)))
    requireTwinRight(site, personId, targetId, at);
}

/**
 * A twin and the stored links survive a save only while this holds.
 */
const hasSameTypeAndTarget = (was: CustomTableField, now: NewField) =>
  was.type === now.type && was.relation_table_id === now.relation_table_id;

/**
 * Changing a Field Pair adds a field to the linked table, or deletes one with all its values. So it needs the right to
 * change the fields there.
 */
function requireTwinRight(site: Site, personId: string, tableId: string, at: number): void {
  if (tableRights.may(site, personId, tableId, 'edit_fields')) return;
  // The name of a table that the person cannot open is not shown in the message.
  const name = reachesTable(site, personId, tableId)
    ? site.tables.customTables.get(tableId)!.name
    : '無法檢視的資料表';
  throw invalid({ [`fields.${at}.relation_pair`]: [`${relationPairNote(name)}。`] });
}

/**
 * A formula that this save does not change is not checked, so that a broken one does not prevent the save of other
 * fields.
 */
function checkFormulas({ tables }: Site, fields: CustomTableField[], before: CustomTableField[]): void {
  const plans = createFormulaPlans(tables);
  for (const [at, field] of fields.entries()) {
    const was = before.find(({ id }) => id === field.id);
    // Compares the text of the formula. A field that had another type before is checked as well,
    // whatever its text is.
    if (field.type !== 'formula' || (was?.type === 'formula' && was.formula === field.formula)) continue;
    const plan = field.formula?.trim() ? plans.planOfField(field) : new Error('請輸入公式。');
    if (plan instanceof Error)
      throw invalid({ [`fields.${at}.formula`]: [`「${field.name}」：${plan.message}`] });
  }
}

/**
 * Empties the field in each row that has a value for it, and leaves the other rows untouched.
 */
function clearField(site: Site, tableId: string, fieldId: number): void {
  for (const row of rowsOfTable(site.tables, tableId))
    if (row.values[fieldId]) setItems(site, row.id, fieldId, []);
}

/**
 * Deletes the values of a removed field. If it belongs to a Field Pair, the other field stays in the linked table with
 * its links, and is not paired any more.
 */
function removeField(site: Site, tableId: string, field: CustomTableField): void {
  clearField(site, tableId, field.id);
  const twin = pairedFieldOf(site.tables, field);
  if (twin)
    patchField(site, twin.custom_table_id!, twin.id, { relation_pair: false, relation_pair_field_id: null });
}

/** Converts the values of a changed field, and deletes those that no longer fit. */
function convertValues(site: Site, tableId: string, was: CustomTableField, now: CustomTableField): void {
  // Adding an option keeps the values as they are: options 1 and 2 are both found in 1, 2 and 3.
  // Removing option 2 does not, because a row may still use it.
  const keepsForm =
    hasSameTypeAndTarget(was, now as NewField) &&
    was.is_multiple === now.is_multiple &&
    was.datetime_mode === now.datetime_mode &&
    (was.options ?? []).every(({ id }) => now.options?.some((option) => option.id === id));
  if (keepsForm) return;
  // Links are not converted. They stay if the target is the same, for example when only
  // is_multiple changed, and are otherwise all deleted.
  if (was.type === 'relation')
    return hasSameTypeAndTarget(was, now as NewField) ? undefined : clearField(site, tableId, was.id);
  for (const row of rowsOfTable(site.tables, tableId)) {
    const items = row.values[was.id];
    if (!items) continue;
    // Each item is read alone, as if the field took several, so that one which does not fit is
    // dropped without the others. For such an item readValue returns a string instead of a list.
    const kept = convertedItems(site, items, was, now).flatMap((item) => {
      const read = readValue(site, { ...now, is_multiple: true }, [item]);
      return typeof read === 'string' ? [] : read;
    });
    setItems(site, row.id, was.id, kept);
  }
}

/**
 * Carries the default values in the layouts of the table's views over to the new type. While the
 * type stays the same, they are left alone.
 */
function convertDefaults(site: Site, tableId: string, was: CustomTableField, now: CustomTableField): void {
  if (was.type === now.type) return;
  const convert = ({ default_value: value, ...entry }: FieldLayoutEntry) => {
    // If nothing of the default fits the new type, the entry stays in the layout without a
    // default_value.
    const left = fittingDefault(now, retypedDefault(was, now, value));
    return { ...entry, ...(left !== undefined && { default_value: left }) };
  };
  for (const { id, field_layout: layout } of viewsOfTable(site, tableId))
    site.tables.tableViews.patch(id, {
      field_layout:
        layout?.map((entry) => (fieldIdOf(entry.entry) === now.id ? convert(entry) : entry)) ?? null,
    });
}

/**
 * Applies the switch 在「目標資料表」顯示: it adds a field that shows the same links to the linked table, or removes that field.
 */
function updatePairedField(
  site: Site,
  tableId: string,
  field: CustomTableField,
  was: CustomTableField | undefined,
): void {
  const isPaired = field.type === 'relation' && field.relation_pair;
  // The pair id is null here if the field had no twin, or if saveFields dropped it because the
  // type or target changed.
  if (isPaired && field.relation_pair_field_id === null) {
    addPairedField(site, tableId, field);
    // Read again, because addPairedField stored the id of the twin in the table and not in the
    // object passed to it.
    const paired = site.tables.customTables.get(tableId)!.fields.find(({ id }) => id === field.id)!;
    for (const { id, values } of rowsOfTable(site.tables, tableId)) {
      const linked = values[field.id];
      if (linked) {
        // The links were saved before the twin existed. They are emptied and written once more
        // with the field that now knows its twin.
        setItems(site, id, field.id, []);
        writeItems(site, id, new Map([[paired, linked]]));
      }
    }
    markChanged(site, field.relation_table_id!, 'fields', 'rows');
  }
  // From here on it is about the old twin. When the target changes from A to B, the new twin is in
  // B by now and the old one is still in A.
  const twinId = was?.relation_pair_field_id;
  const target = site.tables.customTables.get(was?.relation_table_id ?? '');
  if (!twinId || !target || (isPaired && hasSameTypeAndTarget(was, field as NewField))) return;
  // The values go first, while the twin is still a field of the linked table.
  clearField(site, target.id, twinId);
  const { fields } = site.tables.customTables.get(target.id)!;
  site.tables.customTables.patch(target.id, { fields: fields.filter(({ id }) => id !== twinId) });
  markChanged(site, target.id, 'fields', 'rows');
}

/**
 * The type that a field must have to be used by each of these view settings.
 */
const PICK_TYPES: Record<string, string> = {
  board_color_field_id: 'select',
  calendar_color_field_id: 'select',
  calendar_field_id: 'datetime',
};

/** Removes the settings of a view that use a field which was deleted or no longer fits. */
function clearPicks({ tables }: Site, view: StoredView, fields: CustomTableField[]): void {
  // A hidden field counts as missing, so hiding a field also resets the settings that use it.
  const fieldOf = (id: unknown) => fields.find((field) => field.id === id && !field.is_hidden);
  const settings = Object.fromEntries(
    Object.entries(view.settings).map(([key, value]) => {
      // A single pick becomes null, while a list of title picks only loses the tokens that no
      // longer fit.
      if (PICK_TYPES[key]) return [key, fieldOf(value)?.type === PICK_TYPES[key] ? value : null];
      if (!key.endsWith('_title_picks')) return [key, value];
      const stays = (token: string) =>
        token === 'title' || fieldTypeTraits(fieldOf(fieldIdOf(token))?.type ?? '').givesTitleWords;
      return [key, (value as string[]).filter(stays)];
    }),
  );
  tables.tableViews.patch(view.id, { settings });
}
