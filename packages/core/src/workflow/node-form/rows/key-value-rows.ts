import { hasSameJson } from '../../../json/has-same-json';
import { ownValue } from '../../../value/own-value';
import { objectOf, plainObjectOf, textOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';
import { keyValueBoxField, keyValueTypeField, keyValueValueKey, rowTypesOf } from './key-value-fields';

type Values = Readonly<Record<string, unknown>>;

/**
 * One pair while its form is open. The form keeps the rows by itself: a saved map is keyed by the names, so reading it
 * again after each letter of a name would give every letter a row.
 */
export interface KeyValueRow {
  /** Identifies the row on the screen, where its name may change. */
  id: number;
  name: string;
  value: unknown;
  /** Null for a field without row types. */
  type: string | null;
  nameField: NodeField;
  valueField: NodeField;
  typeField: NodeField | null;
  /** What the row was read from. Missing for a row that was added since. */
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
  /** The entry if it is a row of its own, with a name and a value. Null for a plain pair of a map. */
  row: Values | null;
}

export interface KeyValueEntries {
  entries: [key: string, entry: unknown][];
  isList: boolean;
  /** The map in which the pairs sit beside other keys. */
  wrapper: { map: Values; key: string } | null;
}

/** Where the run reads the pairs. Null for a value that holds none. */
export function keyValueEntriesIn(held: unknown, { wrapperKeys = [] }: NodeField): KeyValueEntries | null {
  const map = plainObjectOf(held);
  const key = wrapperKeys.find((each) => objectOf(ownValue(map, each)));
  const wrapper = map && key !== undefined ? { map, key } : null;
  const pairs = wrapper ? wrapper.map[wrapper.key] : held;
  return objectOf(pairs)
    ? { entries: Object.entries(pairs as object), isList: Array.isArray(pairs), wrapper }
    : null;
}

/** A counter for the ids of one field's rows. */
export function keyValueRowIds(): () => number {
  let last = 0;
  return () => (last += 1);
}

/** A row for the screen. Without a pair it is an empty one. */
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
 * The rows on the screen after the saved value changed from `before` to `held`. They stay when that is what they wrote
 * themselves, or a row without a name would vanish while it gets one.
 */
export const keyValueRowsAfter = (
  rows: readonly KeyValueRow[],
  before: unknown,
  held: unknown,
  nextId: () => number,
  field: NodeField,
): readonly KeyValueRow[] =>
  hasSameJson(keyValueValue(rows, before, field), held ?? null) ? rows : keyValueRows(held, nextId, field);

/** The row with another type, and its value's box with the label of that type. */
export const withKeyValueRowType = (field: NodeField, row: KeyValueRow, type: string): KeyValueRow => ({
  ...row,
  type,
  valueField: keyValueBoxField(field, row.id, 'value', type),
});

/** The type that a saved row names. A row that names none is of the default type. */
export function rowTypeOf(field: NodeField, row: Values): string | null {
  const types = rowTypesOf(field);
  return types && (textOf(ownValue(row, types.key)) || types.default);
}

/** The rows as they are saved over the held value, in its shape. */
export function keyValueValue(rows: readonly KeyValueRow[], held: unknown, field: NodeField): unknown {
  const read = keyValueEntriesIn(held, field);
  const usualType = rowTypesOf(field)?.default ?? null;
  // A map has no place for a type.
  const asList = read?.isList || read?.wrapper || rows.some(({ type }) => type !== usualType);
  const entries = rows.flatMap((row) => writtenEntry(row, Boolean(asList), field));
  if (!asList) return entries.length === 0 ? null : Object.fromEntries(entries);

  const list = entries.map(([, entry]) => entry);
  if (read?.wrapper) return { ...read.wrapper.map, [read.wrapper.key]: list };
  const key = field.wrapperKeys?.[0];
  return read?.isList || key === undefined ? list : { [key]: list };
}

/** Whether the row holds a typed value that is not saved, since it has no name yet or has lost it. */
export const lacksItsName = ({ name, value, from }: KeyValueRow): boolean =>
  name.trim() === '' && (value ?? '') !== '' && !from?.row && name !== from?.name;

/** The part of the field's worked-out value that belongs to a row, which is found by its name. */
export function keyValuePreview(preview: unknown, field: NodeField, row: KeyValueRow): unknown {
  const read = keyValueEntriesIn(preview, field);
  const name = row.name.trim();
  // The value of a plain pair may be an object by itself, which is no row then.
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
 * The pairs after their Expressions were worked out. The saved value tells which of them are rows, since an Expression
 * may give an object or a list.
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
  // A list in place of a row reads as a row that holds nothing.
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
