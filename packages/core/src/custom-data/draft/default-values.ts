import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '../../custom-table/field/field-type';
import { valueInShapeOf } from '../../custom-table/field-editor/field-type-changes';
import { isKnownFieldType } from '../../custom-table/field/field-type-traits';
import { toUserShape, type PersonValue } from '../../custom-table/field/person-value';
import { CURRENT_USER, takesSetting } from '../../custom-table/field-layout/card-settings';
import { CURRENT_MOMENT, fittingDefault } from '../../custom-table/field-layout/fitting-default';
import { settingsCardOf } from '../../custom-table/field-layout/row-layout';
import type { FieldLayoutEntry } from '../../custom-table/field-layout/field-layout';
import type { CustomTable } from '../../custom-table/table/custom-table';
import { enabledFields } from '../../custom-table/table/table-fields';
import { formatFieldDatetime, parseFieldDatetime, type DatetimeMode } from '../../datetime/datetime-field';
import { dayOf } from '../../datetime/datetime-picker-value';

export interface SeedContext {
  /** The person who makes the row. Null until the page knows who is signed in. */
  person: PersonValue | null;
  now: Date;
  /** The time zone in which the row is made, if it is not that of the device. */
  zone?: string | undefined;
}

/** The values of a new row in a view. */
export interface DefaultValues {
  title: string | null;
  /** Plain text, with a line for each paragraph. */
  body: string | null;
  /** By field id. Each value has the form that the field's input uses. */
  fields: ReadonlyMap<number, unknown>;
}

export function defaultValuesOf(
  table: Pick<CustomTable, 'fields'>,
  fieldLayout: readonly FieldLayoutEntry[] | null,
  context: SeedContext,
): DefaultValues {
  const enabled = new Map(enabledFields(table).map((field) => [field.id, field]));
  const fields = new Map<number, unknown>();
  const defaults: DefaultValues = { title: null, body: null, fields };

  for (const { entry, default_value: value } of fieldLayout ?? []) {
    const card = settingsCardOf(entry, enabled);
    if (!card || value === undefined || value === null || !takesSetting('default_value', card)) continue;
    const text = typeof value === 'string' ? value : null;
    if (card === 'title') {
      defaults.title = text?.trim() || null;
    } else if (card === 'content') {
      defaults.body = text;
    } else {
      const seeded = seededValue(card.field, value, context);
      if (seeded === null) fields.delete(card.field.id);
      else fields.set(card.field.id, seeded);
    }
  }
  return defaults;
}

type SeededField = Pick<CustomTableField, 'type' | 'is_multiple' | 'datetime_mode'> &
  Partial<Pick<CustomTableField, 'options'>>;

/** Null if the default value cannot be determined now, such as the current person before it is known. */
export const seededValue = (field: SeededField, value: unknown, context: SeedContext): unknown =>
  isKnownFieldType(field.type)
    ? SEEDED_VALUES[field.type](valueInShapeOf(field, fittingDefault(field, value)), field, context)
    : value;

type Seeded = (value: unknown, field: SeededField, context: SeedContext) => unknown;

const asStored: Seeded = (value) => value;

/** Replaces the placeholders in default values, such as "the current person", for each type of field. */
const SEEDED_VALUES: Record<CustomTableFieldType, Seeded> = {
  string: asStored,
  number: asStored,
  datetime: (value, { datetime_mode }, { now, zone }) =>
    value === CURRENT_MOMENT ? momentIn(datetime_mode, now, zone) : value,
  checkbox: asStored,
  url: asStored,
  email: asStored,
  phone: asStored,
  select: asStored,
  user(value, { is_multiple }, { person }) {
    const read = (item: unknown) => (item === CURRENT_USER ? person : item);
    if (!is_multiple) return read(value);
    const items = (Array.isArray(value) ? value : [value]).map(read).filter((item) => item != null);
    const ids = items.map((item) => toUserShape(item)?.id);
    const people = items.filter((_, index) => ids.indexOf(ids[index]) === index);
    return people.length > 0 ? people : null;
  },
  picture: asStored,
  relation: asStored,
  created_at: asStored,
  updated_at: asStored,
  created_by: asStored,
  row_id: asStored,
  rollup: asStored,
  formula: asStored,
};

function momentIn(mode: DatetimeMode, now: Date, zone?: string): unknown {
  if (mode === 'date') return formatFieldDatetime(dayOf(parseFieldDatetime(now.toISOString(), zone)), zone);
  const minute = new Date(now);
  minute.setSeconds(0, 0);
  const moment = minute.toISOString();
  return mode === 'range' ? { start: moment, end: null } : moment;
}
