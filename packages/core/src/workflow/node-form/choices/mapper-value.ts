import type { CustomTableField } from '../../../custom-table/field/custom-table-field';
import { fieldTypeTraits, type FieldInputKind } from '../../../custom-table/field/field-type-traits';
import { ownValue } from '../../../value/own-value';
import { dataExpression, dataIn } from '../expression/data-expression';
import { asExpression, asPlain } from '../expression/expression-value';
import { plainObjectOf } from '../held-values';
import type { NodeField } from '../node-type';
import { previewOf } from '../preview-of';

/** The values with which a node fills the columns of a table. */
export interface MapperValue {
  mode: string;
  /** Fixed values and expressions by the id of their column. A column without a value is not written. */
  values: Readonly<Record<string, unknown>>;
}

/** In this mode each column has its own value. In all others, a single rule applies to all columns. */
export const DEFINE_MODE = 'define';

export function mapperValueOf(held: unknown): MapperValue {
  const map = plainObjectOf(held);
  const mode = ownValue(map, 'mode');
  return {
    mode: typeof mode === 'string' && mode !== '' ? mode : DEFINE_MODE,
    values: plainObjectOf(ownValue(map, 'values')) ?? {},
  };
}

/** Keeps the values of the columns, so that they are still there when the mode is changed back. */
export const withMapperMode = (held: unknown, mode: string) => ({
  ...plainObjectOf(held),
  ...mapperValueOf(held),
  mode,
});

/** An empty value removes the column, because it would empty that column of the row. */
export function withMapperColumn(held: unknown, { id }: Pick<CustomTableField, 'id'>, next: unknown) {
  const { mode, values } = mapperValueOf(held);
  const others = Object.fromEntries(Object.entries(values).filter(([key]) => key !== String(id)));
  const isEmpty = next === null || next === undefined || next === '' || (Array.isArray(next) && !next.length);
  return {
    ...plainObjectOf(held),
    mode,
    values: isEmpty ? others : { ...values, [id]: next },
  };
}

/**
 * Leaves out each column that was switched to an expression of which nothing is typed yet. Those that were saved like that
 * stay.
 */
export function withoutEmptyExpressions(held: unknown, saved: unknown): unknown {
  const { values } = mapperValueOf(held);
  const before = mapperValueOf(saved).values;
  const filled = Object.entries(values).filter(
    ([id, value]) => value !== '=' || ownValue(before, id) === '=',
  );
  if (filled.length === Object.keys(values).length) return held;
  return { ...plainObjectOf(held), values: Object.fromEntries(filled) };
}

/** The columns that a node can write. */
export const mapperColumns = (columns: readonly CustomTableField[]): CustomTableField[] =>
  columns.filter(({ type }) => fieldTypeTraits(type).takesWrites);

/** Converts a column to a field of the node's form. */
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

/** The type of input for a fixed value. Pictures and linked rows are typed as text. */
export function mapperInputKind(column: CustomTableField): FieldInputKind {
  const { mapperWritesWords, inputKind } = fieldTypeTraits(column.type);
  if (!mapperWritesWords) return inputKind(column);
  return column.is_multiple ? 'chips' : 'text';
}

/**
 * Converts the value of a column between a fixed value and an expression. A fixed value that is not a text, such as a
 * list of options, becomes an expression that returns it, so that it can be converted back.
 */
export function mapperColumnSwitched(value: unknown, toExpression: boolean): unknown {
  if (!toExpression) return dataIn(value) ?? asPlain(value);
  const isText = typeof value === 'string' || value === null || value === undefined;
  return isText ? asExpression(value) : dataExpression(value);
}

/** The result of the expression in one column. */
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
