import { holdsExpression, isExpression } from './expression/expression-value';
import { keepsTypedText } from './field-kinds';
import type { NodeField } from './node-type';

/**
 * Whether the form shows the value as an expression. In a text field that allows none, a text may begin with "=", for
 * example a password.
 */
export const drawsExpression = (
  field: Pick<NodeField, 'kind' | 'allowsExpression'>,
  value: unknown,
): boolean => isExpression(value) && (field.allowsExpression || !keepsTypedText(field.kind));

/** The result that is shown under a field. Undefined for a fixed value, because it would only be repeated. */
export const previewOf = (
  field: Pick<NodeField, 'kind' | 'allowsExpression'>,
  value: unknown,
  workedOut: unknown,
): unknown =>
  drawsExpression(field, value) || (typeof value !== 'string' && holdsExpression(value))
    ? workedOut
    : undefined;
