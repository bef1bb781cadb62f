import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';

// A graph may come from a file, an AI tool or another program. These functions read a value as the run does, since a
// form that read it in another way would show something that does not happen.

/** The value if it is a map or a list. */
export const objectOf = (value: unknown): Record<string, unknown> | undefined =>
  isRecord(value) ? value : undefined;

/** The value if it is a map. */
export const plainObjectOf = (value: unknown): Record<string, unknown> | undefined =>
  isPlainRecord(value) ? value : undefined;

/** The text as which the run reads a plain value. A map or a list has none. */
export function textOf(value: unknown): string {
  if (value === true) return '1';
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}
