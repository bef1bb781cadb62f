import { isPlainRecord } from '../../value/is-plain-record';

/** Stands between several values. */
export const VALUE_SEPARATOR = '、';

/** Values have two or three levels. Deeper data is not meant to be read. */
const DEEPEST = 8;

/** The text of a value with an unknown shape. Ids and numbers within objects are left out. */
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
