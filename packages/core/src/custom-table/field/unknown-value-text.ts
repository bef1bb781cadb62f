import { isPlainRecord } from '../../value/is-plain-record';

/** Joins the words of several values. */
export const VALUE_SEPARATOR = '、';

/** Values nest two or three deep. Whatever lies deeper was never meant to be read. */
const DEEPEST = 8;

/** A value of a shape that this build does not know, as plain words. It holds no id and no count. */
export function unknownValueText(value: unknown, depth = 0): string {
  if (typeof value === 'string') return value;
  if (typeof value === 'number' || typeof value === 'boolean') return String(value);
  if (depth > DEEPEST) return '';
  const join = (items: unknown[]) =>
    items
      .map((item) => unknownValueText(item, depth + 1))
      .filter((text) => text !== '')
      .join(VALUE_SEPARATOR);
  if (Array.isArray(value)) return join(value);
  if (!isPlainRecord(value)) return '';
  const words = [value.words, value.title, value.name].find((text) => typeof text === 'string');
  return words ?? join(Object.values(value).filter(Array.isArray));
}
