import { holdsExpression, isExpression } from './expression/expression-value';
import { keepsTypedText } from './field-kinds';
import type { NodeField } from './node-type';

/**
 * Whether the form draws the value as an Expression. A text field that allows none keeps what was typed: the name of a
 * header or a password may begin with "=".
 */
export const drawsExpression = (
  field: Pick<NodeField, 'kind' | 'allowsExpression'>,
  value: unknown,
): boolean => isExpression(value) && (field.allowsExpression || !keepsTypedText(field.kind));

/** What a field shows under itself. A fixed value needs no second line that repeats it. */
export const previewOf = (
  field: Pick<NodeField, 'kind' | 'allowsExpression'>,
  value: unknown,
  workedOut: unknown,
): unknown =>
  drawsExpression(field, value) || (typeof value !== 'string' && holdsExpression(value))
    ? workedOut
    : undefined;
