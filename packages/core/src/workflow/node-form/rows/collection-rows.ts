import { ownValue } from '../../../value/own-value';
import { defaultValues } from '../default-values';
import { fieldValueAt, fieldValueIn, fieldWrite, placeOf } from '../field-places';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';
import { collectionEdited, entriesWithAbsent } from './collection-values';
import { heldTypeLists } from './collection-wrapper';

type Values = Readonly<Record<string, unknown>>;

export interface CollectionRow {
  /** The index of its entry. Entries that are not rows count too. */
  at: number;
  row: Values;
  /** The row with the defaults that the workflow uses for missing keys. */
  read: Values;
}

export const collectionRows = (held: unknown, field: NodeField): CollectionRow[] =>
  entriesWithAbsent(held, field).flatMap(({ entry, absent }, at) => {
    const row = plainObjectOf(entry);
    return row ? [{ at, row, read: { ...absent, ...row } }] : [];
  });

const withCollectionEntry = (held: unknown, field: NodeField, at: number, entry: unknown) =>
  collectionEdited(held, field, { kind: 'replace', at, entry });

export const withoutCollectionEntry = (held: unknown, field: NodeField, at: number) =>
  collectionEdited(held, field, { kind: 'remove', at });

/** The value of a field in the row that the workflow uses. */
export const collectionCell = ({ read }: CollectionRow, { fields = [] }: NodeField, cell: NodeField) =>
  fieldValueIn(fields, read, cell);

/** The list after a field in one of its rows was edited. */
export function withCollectionCell(
  held: unknown,
  field: NodeField,
  { at, row, read }: CollectionRow,
  cell: NodeField,
  next: unknown,
): unknown {
  const [key, value] = fieldWrite(field.fields ?? [], read, cell, next);
  return withCollectionEntry(held, field, at, { ...row, [key]: value });
}

/**
 * The row that the add button creates. It uses the same keys as the last row, so that other programs can still read the
 * whole list.
 */
export function newCollectionRow(held: unknown, field: NodeField): Record<string, unknown> {
  if (heldTypeLists(held, field)) return {};
  const { fields = [] } = field;
  const last = collectionRows(held, field).at(-1)?.row ?? {};
  const defaults = defaultValues(fields);
  return Object.fromEntries(
    fields.flatMap((cell) => {
      const value = ownValue(defaults, cell.key);
      const place = placeOf(fields, last, cell);
      if (place && cell.n8nKeys?.includes(place.key)) return [[place.key, value ?? '']];
      return value === undefined ? [] : [[cell.key, value]];
    }),
  );
}

/** The result of the expression in one field of a row. */
export function collectionCellPreview(
  preview: unknown,
  field: NodeField,
  row: CollectionRow,
  cell: NodeField,
): unknown {
  const { entry, absent } = entriesWithAbsent(preview, field)[row.at] ?? {};
  const workedOut = { ...absent, ...plainObjectOf(entry) };
  const place = placeOf(field.fields ?? [], row.read, cell);
  return previewOf(cell, fieldValueAt(place, row.read, cell), fieldValueAt(place, workedOut, cell));
}
