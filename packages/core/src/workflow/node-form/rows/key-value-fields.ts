import { isFieldVisible } from '../field-visibility';
import type { NodeField, RowTypes } from '../node-type';

// In a row with a name and a value, each box is a field of its own with a unique key.

export const rowTypesOf = ({ rowTypes }: NodeField): RowTypes | null => rowTypes ?? null;

/** Whether the form shows the types of the rows. `values` are those that the form shows. */
export const showsRowTypes = ({ rowTypes }: NodeField, values: Readonly<Record<string, unknown>>): boolean =>
  rowTypes !== undefined && isFieldVisible(rowTypes, values);

/** The key of a saved row that contains its value. */
export const keyValueValueKey = (field: NodeField, type: string | null): string =>
  declaredType(field, type)?.valueKey ?? 'value';

export function keyValueBoxField(
  field: NodeField,
  rowId: number,
  box: 'name' | 'value',
  type: string | null,
): NodeField {
  const valueLabel = declaredType(field, type)?.valueLabel ?? field.valueLabel ?? '值';
  return {
    ...PLAIN,
    kind: 'text',
    key: `${field.key}-${box}-${rowId}`,
    label: box === 'name' ? (field.keyLabel ?? '名稱') : valueLabel,
    // Expressions are only possible in values, not in names.
    allowsExpression: box === 'value',
  };
}

export function keyValueTypeField({ key, rowTypes }: NodeField, rowId: number): NodeField | null {
  if (!rowTypes) return null;
  const { label, options, default: usual } = rowTypes;
  return {
    ...PLAIN,
    kind: 'select',
    key: `${key}-type-${rowId}`,
    label,
    default: usual,
    options,
    blankReadsDefault: true,
  };
}

const declaredType = ({ rowTypes }: NodeField, type: string | null) =>
  rowTypes?.options.find(({ value }) => value === type);

const PLAIN = { description: '', default: null, required: false, allowsExpression: false };
