import { defaultValuesOf } from '@velmora/core/custom-data/draft/default-values';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { titleIsFilled } from '@velmora/core/custom-table/field/filled-value';
import { editsEntry } from '@velmora/core/custom-table/table/field-access';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { pairedFieldOf } from '../custom-table/stored-table';
import type { StoredView } from '../table-view/stored-view';
import { personValueOf, readValue } from './field-values';
import { fieldsSeen, type RowReader } from './row-reader';
import type { StoredRow } from './stored-row';

const REQUIRED = '這個欄位必須填寫。';

/** Checks the values that a person sends for a row, and returns their items by field. Refuses all or none. */
export function checkedValues(
  reader: RowReader,
  row: StoredRow,
  values: FieldValues,
  view: StoredView | null,
): Map<CustomTableField, unknown[]> {
  const { site } = reader;
  const errors: Record<string, string[]> = {};
  const checked = new Map<CustomTableField, unknown[]>();
  const rights = reader.rightsFor(row, view);
  const fields = fieldsSeen(site.tables.customTables.get(row.tableId)!, rights);

  for (const [id, value] of Object.entries(values)) {
    const field = fields.find((each) => String(each.id) === id);
    const result =
      field && editsEntry(rights?.fields, fieldTokenOf(field.id))
        ? checkedItems(reader, row, field, value, rights?.options[field.id])
        : '這個欄位不能修改，或是已經停用。';
    if (typeof result === 'string') errors[`values.${id}`] = [result];
    else if (result.length === 0 && isRequired(view, fieldTokenOf(field!.id)))
      errors[`values.${id}`] = [REQUIRED];
    else checked.set(field!, result);
  }
  if (Object.keys(errors).length > 0) throw invalid(errors);
  return checked;
}

/** Gives a new row the Default Values that the view keeps for its fields, as far as they still fit. */
export function writeDefaults(site: Site, id: string, view: StoredView): void {
  const { ownerId, tableId } = site.tables.customRows.get(id)!;
  const table = site.tables.customTables.get(tableId)!;
  const context = { person: personValueOf(site, ownerId), now: new Date(site.now()) };
  const items = new Map<CustomTableField, unknown[]>();
  for (const [fieldId, value] of defaultValuesOf(table, view.field_layout, context).fields) {
    const field = table.fields.find((each) => each.id === fieldId)!;
    const read = readValue(site, field, value);
    if (typeof read !== 'string') items.set(field, read);
  }
  writeItems(site, id, items);
}

/** Only a save that sends a required card empty is refused, since a new row is filled one card after another. */
export const isRequired = (view: StoredView | null, token: string): boolean =>
  view?.field_layout?.some(({ entry, required }) => entry === token && required === true) ?? false;

export function requireTitle(view: StoredView | null, title: string): void {
  if (!titleIsFilled(title) && isRequired(view, 'title')) throw invalid({ title: [REQUIRED] });
}

function checkedItems(
  reader: RowReader,
  row: StoredRow,
  field: CustomTableField,
  value: unknown,
  openOptions: string[] | undefined,
): unknown[] | string {
  const { site } = reader;
  const items = readValue(site, field, value);
  if (typeof items === 'string') return items;
  const held = row.values[field.id] ?? [];
  if (field.type === 'select' && openOptions) {
    const changed = [...items, ...held].filter((id) => items.includes(id) !== held.includes(id));
    if (changed.some((id) => !openOptions.includes(String(id)))) return '你不能使用這個選項。';
  }
  if (field.type !== 'relation') return items;

  const isSeen = (id: unknown) => {
    const linked = site.tables.customRows.get(String(id));
    return !!linked && reader.sees(linked);
  };
  if (!items.every(isSeen)) return '找不到要關聯的資料。';
  const added = items.filter((id) => !held.includes(id));
  if (!added.every((id) => mayLink(reader, field, site.tables.customRows.get(String(id))!)))
    return '你不能修改要關聯的資料。';
  // Linked rows that the person cannot see stay linked.
  return [...new Set([...items, ...held.filter((id) => !isSeen(id))])];
}

/** A link of a Field Pair is written into the linked row as well, so the reader must be allowed to edit that row. */
export const mayLink = (reader: RowReader, field: CustomTableField, row: StoredRow): boolean =>
  !pairedFieldOf(reader.site.tables, field) || reader.may(row, 'edit');

/** Stores items, and the other side of each link. Returns the ids of the tables that changed. */
export function writeItems(site: Site, rowId: string, items: Map<CustomTableField, unknown[]>): Set<string> {
  const changedTables = new Set([site.tables.customRows.get(rowId)!.tableId]);
  for (const [field, next] of items) {
    const held = site.tables.customRows.get(rowId)!.values[field.id] ?? [];
    setItems(site, rowId, field.id, next);
    for (const tableId of linkOtherSide(site, rowId, field, held, next)) changedTables.add(tableId);
  }
  return changedTables;
}

export function setItems(
  { tables: { customRows } }: Site,
  rowId: string,
  fieldId: number,
  next: unknown[],
): void {
  const { [fieldId]: _former, ...others } = customRows.get(rowId)!.values;
  customRows.patch(rowId, { values: next.length > 0 ? { ...others, [fieldId]: next } : others });
}

/** Updates the paired field of a 關聯 field, in the rows that were linked and in those that are linked now. */
export function linkOtherSide(
  site: Site,
  rowId: string,
  field: CustomTableField,
  held: unknown[],
  next: unknown[],
): Set<string> {
  const changedTables = new Set<string>();
  const twin = pairedFieldOf(site.tables, field);
  if (!twin) return changedTables;

  const link = (id: string, fieldId: number, to: string, isLinked: boolean) => {
    const row = site.tables.customRows.get(id);
    if (!row) return;
    const others = (row.values[fieldId] ?? []).filter((each) => each !== to);
    setItems(site, id, fieldId, isLinked ? [...others, to] : others);
    changedTables.add(row.tableId);
    // Somebody may have the linked row open too.
    site.live.broadcast(rowChannelName(id), ROW_CHANNEL_EVENTS.touched, { parts: ['values'] });
  };
  const [former, linked] = [held, next].map((ids) => ids.map(String));

  for (const id of former!) if (!linked!.includes(id)) link(id, twin.id, rowId, false);
  for (const id of linked!) {
    if (former!.includes(id)) continue;
    if (!twin.is_multiple) {
      // Such a row can be linked from one row only, which is now this one.
      for (const other of site.tables.customRows.get(id)?.values[twin.id] ?? [])
        if (other !== rowId) link(String(other), field.id, id, false);
      setItems(site, id, twin.id, []);
    }
    link(id, twin.id, rowId, true);
  }
  return changedTables;
}
