import { dataExpression, dataIn } from '../expression/data-expression';
import { asPlain } from '../expression/expression-value';
import { jsonFieldValue } from '../field-values';
import type { NodeField } from '../node-type';
import { asShownExpression } from './saved-choice';

/**
 * The value of a field after it was changed between a fixed value and an expression. Changing it back restores the old
 * value.
 */
export function switchedValue(value: unknown, field: NodeField, toExpression: boolean): unknown {
  if (toExpression)
    return Array.isArray(value) && field.multiple ? dataExpression(value) : asShownExpression(value, field);

  const body = asPlain(value);
  if (field.multiple) return dataIn(value) ?? body;
  if (field.kind !== 'json') return body;
  const typed = jsonFieldValue(body);
  return typed.ok ? typed.value : body;
}
