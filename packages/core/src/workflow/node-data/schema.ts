import { atFirstUse } from '../../value/at-first-use';
import { isRecord } from '../../value/is-record';
import { ownValue } from '../../value/own-value';
import { cellText } from '../node-form/cell-text';
import type { DataPath } from './data-path';

export type SchemaType = 'object' | 'array' | 'text' | 'number' | 'boolean' | 'null';

/** One field of the items, with the value that it has in the item drawn. */
export interface SchemaField {
  /** An element of a list stands behind the key of its list, as in `tags[0]`. */
  key: string;
  type: SchemaType;
  path: DataPath;
  /** Empty for a list or a map, and where the item drawn lacks the field. */
  text: string;
  /** Whether it has children. */
  canOpen: boolean;
  /** Worked out on first use: a large item has far more fields than anybody opens. */
  readonly children: readonly SchemaField[];
}

/** Nobody reads further down, and a function that calls itself would overflow the stack. */
const DEEPEST = 100;
/** How many fields of one list or map are shown. */
export const MOST_CHILDREN = 5000;

export const schemaOf = (value: unknown, key = '', path: DataPath = []): SchemaField =>
  fieldOf(value, [], key, path);

/** Every field that any item holds. The values beside them are those of the item at `at`. */
export const schemaForItems = (items: readonly unknown[], at: number): SchemaField =>
  fieldOf(
    items[at] ?? {},
    items.filter((_, place) => place !== at),
    '',
    [],
  );

/** Stays the same while more items with the same keys come in. */
export const schemaKeys = (items: readonly unknown[]): string =>
  JSON.stringify([...valuesByKey(items).keys()].toSorted());

/** `drawn` is undefined if the item drawn lacks the field. `others` are the values in the other items. */
function fieldOf(drawn: unknown, others: readonly unknown[], key: string, path: DataPath): SchemaField {
  // An item with nothing in it must not hide what the others hold.
  const sample = drawn ?? others.find((value) => value !== null) ?? null;
  const type = typeOf(sample);
  const isBranch = isRecord(sample);
  const isTooDeep = isBranch && path.length >= DEEPEST;
  const canOpen =
    isBranch && !isTooDeep && [drawn, ...others].some((value) => typeOf(value) === type && holdsAny(value));
  const children = atFirstUse(() => (canOpen ? childrenOf(drawn, others, type, key, path) : []));
  return {
    key,
    type,
    path,
    text: isBranch ? (isTooDeep ? '…' : '') : textOf(drawn),
    canOpen,
    get children() {
      return children();
    },
  };
}

function childrenOf(
  drawn: unknown,
  others: readonly unknown[],
  type: SchemaType,
  key: string,
  path: DataPath,
): SchemaField[] {
  const isAlike = (value: unknown) => typeOf(value) === type;
  const ofDrawn = isAlike(drawn) ? (drawn as Record<string, unknown>) : {};
  const ofOthers = valuesByKey(others.filter(isAlike));
  const keys = new Set([...keysOf(ofDrawn), ...ofOthers.keys()]);
  return [...keys].slice(0, MOST_CHILDREN).map((inner) => {
    const [name, step] = type === 'array' ? [`${key}[${inner}]`, Number(inner)] : [inner, inner];
    return fieldOf(ownValue(ofDrawn, inner), ofOthers.get(inner) ?? [], name, [...path, step]);
  });
}

/** What the values hold under each key. The keys stand in the order in which they are first met. */
function valuesByKey(values: readonly unknown[]): Map<string, unknown[]> {
  const byKey = new Map<string, unknown[]>();
  for (const value of values.filter(isRecord)) {
    for (const key of keysOf(value)) {
      const held = byKey.get(key);
      if (held) held.push(value[key]);
      else if (byKey.size < MOST_CHILDREN) byKey.set(key, [value[key]]);
    }
  }
  return byKey;
}

/** The first keys. Those of a long list are not all written out. */
const keysOf = (value: Record<string, unknown>): string[] =>
  Array.isArray(value)
    ? Array.from({ length: Math.min(value.length, MOST_CHILDREN) }, (_, at) => String(at))
    : Object.keys(value).slice(0, MOST_CHILDREN);

const holdsAny = (value: unknown) =>
  Array.isArray(value) ? value.length > 0 : Object.keys(value as object).length > 0;

function textOf(value: unknown): string {
  if (value === undefined) return '';
  return value === null ? 'null' : cellText(value);
}

function typeOf(value: unknown): SchemaType {
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'array';
  if (typeof value === 'object') return 'object';
  if (typeof value === 'number') return 'number';
  return typeof value === 'boolean' ? 'boolean' : 'text';
}
