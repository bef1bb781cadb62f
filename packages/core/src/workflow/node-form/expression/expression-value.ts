import { isRecord } from '../../../value/is-record';
import { cellText } from '../cell-text';

/**
 * Whether the site works the value out when the node runs. Every other value is a fixed one, used as it is. The "=" is
 * storage: the form adds it and takes it off, and nobody types it.
 */
export const isExpression = (value: unknown): value is string =>
  typeof value === 'string' && value.startsWith('=');

/** Whether the value is an Expression or holds one at any depth. */
export function holdsExpression(value: unknown): boolean {
  const left = [value];
  while (left.length > 0) {
    const held = left.pop();
    if (isExpression(held)) return true;
    if (isRecord(held)) for (const inner of Object.values(held)) left.push(inner);
  }
  return false;
}

/** The part of a value that a person typed. */
export const bodyOf = (value: unknown): string => cellText(value).replace(/^=/, '');

export const asExpression = (value: unknown): string => (isExpression(value) ? value : `=${bodyOf(value)}`);

/**
 * The Expression after its box, which showed `before`, was changed to `text`. Whoever types an "=" at the very start, or
 * pastes one there, means the sign of an Expression. One that stood there is the first letter of the result.
 */
export function typedExpression(before: string, text: string): string {
  const isSign = text.startsWith('=') && (!before.startsWith('=') || text === `=${before}`);
  return isSign ? text : `=${text}`;
}

/** The typed text, no longer worked out. */
export const asPlain = bodyOf;

/** Whether somebody probably meant a part of the fixed value to be worked out. Written as `\{{`, braces are just braces. */
export function holdsBraces(value: unknown): boolean {
  if (typeof value !== 'string') return false;
  const start = value.search(/(?<!\\)\{\{/);
  return start !== -1 && value.includes('}}', start + 2);
}
