import { isRecord } from '../../../value/is-record';
import { cellText } from '../cell-text';

/**
 * Whether the value is an expression, which the site calculates when the node runs. Any other value is fixed.
 * The "=" is only part of the stored value: the form adds and removes it.
 */
export const isExpression = (value: unknown): value is string =>
  typeof value === 'string' && value.startsWith('=');

/** Whether the value is an expression, or contains one at any level. */
export function holdsExpression(value: unknown): boolean {
  const left = [value];
  while (left.length > 0) {
    const held = left.pop();
    if (isExpression(held)) return true;
    if (isRecord(held)) for (const inner of Object.values(held)) left.push(inner);
  }
  return false;
}

/** The typed text, without the "=" of an expression. */
export const bodyOf = (value: unknown): string => cellText(value).replace(/^=/, '');

export const asExpression = (value: unknown): string => (isExpression(value) ? value : `=${bodyOf(value)}`);

/**
 * The text of an expression after its box was changed from `before` to `text`. If the person types or pastes an "=" at
 * the beginning, it is treated as the sign of an expression and dropped. An "=" that was there before is part of the
 * text.
 */
export function withoutTypedSign(before: string, text: string): string {
  const isSign = text.startsWith('=') && (!before.startsWith('=') || text === `=${before}`);
  return isSign ? text.slice(1) : text;
}

/**
 * Converts an expression to a fixed value with the same text. An expression whose text begins with "=" stays as it is,
 * because no fixed value can begin with that.
 */
export function asPlain(value: unknown): string {
  const body = bodyOf(value);
  return isExpression(value) && isExpression(body) ? value : body;
}

/**
 * Whether a fixed value contains `{{`, which probably means that it should be an expression. Braces after a backslash
 * do not count.
 */
export function holdsBraces(value: unknown): boolean {
  if (typeof value !== 'string') return false;
  const start = value.search(/(?<!\\)\{\{/);
  return start !== -1 && value.includes('}}', start + 2);
}
