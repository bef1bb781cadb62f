import { LongNumber } from '../../json/long-number';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';

// A graph may come from a file, from an AI tool or from another program. These functions read values in the same way as
// the workflow, so that the form shows what will happen.

/** The value if it is an object or a list. */
export const objectOf = (value: unknown): Record<string, unknown> | undefined =>
  isRecord(value) ? value : undefined;

/** The value if it is an object, but not a list. */
export const plainObjectOf = (value: unknown): Record<string, unknown> | undefined =>
  isPlainRecord(value) ? value : undefined;

/** The text that the workflow reads from a simple value. Empty for an object or a list. */
export function textOf(value: unknown): string {
  if (value === true) return '1';
  const isSimple = typeof value === 'string' || typeof value === 'number' || value instanceof LongNumber;
  return isSimple ? String(value) : '';
}
