import type { CustomTableField } from '../../../custom-table/field/custom-table-field';
import { fieldTypeTraits, type FieldInputKind } from '../../../custom-table/field/field-type-traits';
import { ownValue } from '../../../value/own-value';
import { dataExpression, dataIn } from '../expression/data-expression';
import { asExpression, asPlain } from '../expression/expression-value';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';

/** How a node fills the columns of a table. */
export interface MapperValue {
  mode: string;
  /** Fixed values and Expressions by the id of their column. A column that is missing is not written. */
  values: Readonly<Record<string, unknown>>;
}

/** The mode in which each column is filled by itself. In every other mode the items are mapped by one rule. */
export const DEFINE_MODE = 'define';

export function mapperValueOf(held: unknown): MapperValue {
  const map = plainObjectOf(held);
  const mode = ownValue(map, 'mode');
  return {
    mode: typeof mode === 'string' && mode !== '' ? mode : DEFINE_MODE,
    values: plainObjectOf(ownValue(map, 'values')) ?? {},
  };
}

/** The values of the columns stay, so that a way back finds them. */
export const withMapperMode = (held: unknown, mode: string) => ({
  ...plainObjectOf(held),
  ...mapperValueOf(held),
  mode,
});

/** An emptied column is not written any more. */
export function withMapperColumn(held: unknown, { id }: Pick<CustomTableField, 'id'>, next: unknown) {
  const { mode, values } = mapperValueOf(held);
  const others = Object.fromEntries(Object.entries(values).filter(([key]) => key !== String(id)));
  const isEmpty = next === null || next === undefined;
  return {
    ...plainObjectOf(held),
    mode,
    values: isEmpty ? others : { ...values, [id]: next },
  };
}

/** The columns that a node can write. */
export const mapperColumns = (columns: readonly CustomTableField[]): CustomTableField[] =>
  columns.filter(({ type }) => fieldTypeTraits(type).takesWrites);

/** A column as a field of the node's form. */
export const mapperColumnField = (
  { key, allowsExpression }: NodeField,
  { id, name }: Pick<CustomTableField, 'id' | 'name'>,
): NodeField => ({
  kind: 'text',
  key: `${key}-${id}`,
  label: name,
  description: '',
  default: null,
  required: false,
  allowsExpression,
});

/** The input of a column's fixed value. Pictures and linked rows are written as words. */
export function mapperInputKind(column: CustomTableField): FieldInputKind {
  const { mapperWritesWords, inputKind } = fieldTypeTraits(column.type);
  if (!mapperWritesWords) return inputKind(column);
  return column.is_multiple ? 'chips' : 'text';
}

/**
 * A column's value after a switch between a fixed value and an Expression. A fixed value that is no text, such as a list
 * of choices, becomes an Expression that gives it, so that it is the same value again after a switch back.
 */
export function mapperColumnSwitched(value: unknown, toExpression: boolean): unknown {
  if (!toExpression) return dataIn(value) ?? asPlain(value);
  const isText = typeof value === 'string' || value === null || value === undefined;
  return isText ? asExpression(value) : dataExpression(value);
}

/** The part of the mapper's worked-out value that belongs to a column. */
export const mapperColumnPreview = (
  preview: unknown,
  held: unknown,
  { id }: Pick<CustomTableField, 'id'>,
): unknown =>
  previewOf(
    COLUMN,
    ownValue(mapperValueOf(held).values, String(id)),
    ownValue(mapperValueOf(preview).values, String(id)),
  );

const COLUMN = { kind: 'text', allowsExpression: true };
