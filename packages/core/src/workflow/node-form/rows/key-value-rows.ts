import { hasSameJson } from '../../../json/has-same-json';
import { ownValue } from '../../../value/own-value';
import { objectOf, plainObjectOf, textOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';
import { keyValueBoxField, keyValueTypeField, keyValueValueKey, rowTypesOf } from './key-value-fields';

type Values = Readonly<Record<string, unknown>>;

/**
 * A row with a name and a value in an open form. The form stores its own rows, because names are the keys of the saved
 * object. If it were read again while a name is typed, each letter would give another row.
 */
export interface KeyValueRow {
  /** Identifies the row, because its name may change. */
  id: number;
  name: string;
  value: unknown;
  /** Null for a field without types of rows. */
  type: string | null;
  nameField: NodeField;
  valueField: NodeField;
  typeField: NodeField | null;
  /** The saved pair from which the row was read. Missing for a new row. */
  from?: ReadPair;
}

interface Pair {
  name: string;
  value: unknown;
  type: string | null;
}

interface ReadPair extends Pair {
  key: string;
  entry: unknown;
  isInList: boolean;
  /** The entry if it is an object with a name and a value. Null if it is a property of an object. */
  row: Values | null;
}

export interface KeyValueEntries {
  entries: [key: string, entry: unknown][];
  isList: boolean;
  /** The object that contains the pairs beside other keys. Null if there is none. */
  wrapper: { map: Values; key: string } | null;
}

/** The place from which the workflow reads the pairs. Null if the value contains none. */
function keyValueEntriesIn(held: unknown, { wrapperKeys = [] }: NodeField): KeyValueEntries | null {
  const map = plainObjectOf(held);
  const key = wrapperKeys.find((each) => objectOf(ownValue(map, each)));
  const wrapper = map && key !== undefined ? { map, key } : null;
  const pairs = wrapper ? wrapper.map[wrapper.key] : held;
  return objectOf(pairs)
    ? { entries: Object.entries(pairs as object), isList: Array.isArray(pairs), wrapper }
    : null;
}

/** Returns a function that creates ids for the rows of a field. */
export function keyValueRowIds(): () => number {
  let last = 0;
  return () => (last += 1);
}

/** A row for the form. Empty if no pair is given. */
export function keyValueRow(
  field: NodeField,
  id: number,
  pair: Pair = { name: '', value: '', type: rowTypesOf(field)?.default ?? null },
  from?: ReadPair,
): KeyValueRow {
  const { name, value, type } = pair;
  return {
    id,
    name,
    value,
    type,
    nameField: keyValueBoxField(field, id, 'name', type),
    valueField: keyValueBoxField(field, id, 'value', type),
    typeField: keyValueTypeField(field, id),
    ...(from && { from }),
  };
}

export function keyValueRows(held: unknown, nextId: () => number, field: NodeField): KeyValueRow[] {
  const read = keyValueEntriesIn(held, field);
  return (read?.entries ?? []).map(([key, entry]) => {
    const pair = readPair(key, entry, read!.isList, field);
    return keyValueRow(field, nextId(), pair, pair);
  });
}

/**
 * The rows in the form after the saved value has changed from `before` to `held`. If the change came from these rows
 * they are kept, because a row without a name is not saved and would disappear.
 */
export const keyValueRowsAfter = (
  rows: readonly KeyValueRow[],
  before: unknown,
  held: unknown,
  nextId: () => number,
  field: NodeField,
): readonly KeyValueRow[] =>
  hasSameJson(keyValueValue(rows, before, field), held ?? null) ? rows : keyValueRows(held, nextId, field);

/** The row with another type. The label of its value's box changes too. */
export const withKeyValueRowType = (field: NodeField, row: KeyValueRow, type: string): KeyValueRow => ({
  ...row,
  type,
  valueField: keyValueBoxField(field, row.id, 'value', type),
});

/** The type of a saved row, or the default type if it has none. */
export function rowTypeOf(field: NodeField, row: Values): string | null {
  const types = rowTypesOf(field);
  return types && (textOf(ownValue(row, types.key)) || types.default);
}

/** The value to save for the rows, in the form of the previous value. */
export function keyValueValue(rows: readonly KeyValueRow[], held: unknown, field: NodeField): unknown {
  const read = keyValueEntriesIn(held, field);
  const usualType = rowTypesOf(field)?.default ?? null;
  // An object has no place for the types, so they need a list.
  const asList = read?.isList || read?.wrapper || rows.some(({ type }) => type !== usualType);
  const entries = rows.flatMap((row) => writtenEntry(row, Boolean(asList), field));
  if (!asList) return entries.length === 0 ? null : Object.fromEntries(entries);

  const list = entries.map(([, entry]) => entry);
  if (read?.wrapper) return { ...read.wrapper.map, [read.wrapper.key]: list };
  const key = field.wrapperKeys?.[0];
  return read?.isList || key === undefined ? list : { [key]: list };
}

/** Whether the row has a value that is not saved because its name is missing. */
export const lacksItsName = ({ name, value, from }: KeyValueRow): boolean =>
  name.trim() === '' && (value ?? '') !== '' && !from?.row && name !== from?.name;

/** The result of the expression in a row. It is found by the row's name. */
export function keyValuePreview(preview: unknown, field: NodeField, row: KeyValueRow): unknown {
  const read = keyValueEntriesIn(preview, field);
  const name = row.name.trim();
  // The result of a property may itself be an object, which is not a row.
  const isPlain = read && !read.isList && !row.from?.row;
  const namesakes = (read?.entries ?? [])
    .map(([key, entry]) =>
      isPlain ? { key, name: key, value: entry } : readPair(key, entry, read!.isList, field),
    )
    .filter((pair) => pair.name.trim() === name);
  const own = namesakes.find(({ key }) => key === row.from?.key) ?? namesakes[0];
  return previewOf(row.valueField, row.value, own?.value);
}

/**
 * The pairs with the results of their expressions. The saved value tells which entries are rows, because a result may
 * be an object or a list.
 */
export function workedOutPairs(saved: unknown, workedOut: unknown, field: NodeField): Pair[] {
  const read = keyValueEntriesIn(saved, field) ?? keyValueEntriesIn(workedOut, field);
  if (!read) return [];
  const { entries, isList, wrapper } = read;
  const results = objectOf(wrapper ? ownValue(plainObjectOf(workedOut), wrapper.key) : workedOut);
  return entries.map(([key, entry]) => {
    const pair = readPair(key, entry, isList, field);
    const result = ownValue(results, key);
    return pair.row ? readPair(key, result, isList, field) : { ...pair, value: result };
  });
}

function readPair(key: string, entry: unknown, isInList: boolean, field: NodeField): ReadPair {
  const place = { key, entry, isInList };
  // A list is treated as an empty row.
  const row = plainObjectOf(entry) ?? (Array.isArray(entry) ? {} : null);
  if (!row) return { ...place, row, name: key, value: entry, type: rowTypesOf(field)?.default ?? null };

  const type = rowTypeOf(field, row);
  const value = ownValue(row, keyValueValueKey(field, type));
  return { ...place, row, name: textOf(ownValue(row, 'name')), value, type };
}

function writtenEntry(row: KeyValueRow, asList: boolean, field: NodeField): [string, unknown][] {
  const { from, value, type } = row;
  const name = row.name.trim();
  const typeKey = rowTypesOf(field)?.key;
  const valueKey = keyValueValueKey(field, type);
  const isOtherName = row.name !== from?.name;
  const isOtherType = type !== from?.type;
  const isOtherValue = value !== from?.value || isOtherType;

  if (from && !isOtherName && !isOtherValue && (from.row || from.isInList === asList))
    return [[from.key, from.entry]];

  if (from?.row) {
    const changed = {
      ...from.row,
      ...(isOtherName && { name }),
      ...(isOtherType && typeKey !== undefined && { [typeKey]: type }),
      ...(isOtherValue && { [valueKey]: value }),
    };
    return [[from.key, changed]];
  }
  if (name === '') return [];
  if (!asList) return [[name, value]];
  const isTyped = typeKey !== undefined && type !== rowTypesOf(field)?.default;
  return [[name, { ...(isTyped && { [typeKey]: type }), name, [valueKey]: value }]];
}
