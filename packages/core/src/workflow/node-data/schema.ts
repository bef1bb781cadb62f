import { LongNumber } from '../../json/long-number';
import { atFirstUse } from '../../value/at-first-use';
import { isRecord } from '../../value/is-record';
import { ownValue } from '../../value/own-value';
import { cellText } from '../node-form/cell-text';
import type { DataPath } from './data-path';

export type SchemaType = 'object' | 'array' | 'text' | 'number' | 'boolean' | 'null';

/** A field of the items, with its value in the shown item. */
export interface SchemaField {
  /** For an element of a list, this includes the key of the list, as in `tags[0]`. */
  key: string;
  type: SchemaType;
  path: DataPath;
  /**
   * Empty for a list or an object, and if the shown item does not have the field. `…` for a list or an object that is
   * too deep to be shown.
   */
  text: string;
  /** Whether it has fields or elements that can be shown. */
  canOpen: boolean;
  /** Calculated when it is first needed, because a large item has many fields that nobody opens. */
  readonly children: readonly SchemaField[];
}

/** Deeper data is not shown, because a recursive function would overflow the stack. */
const DEEPEST = 100;
/** The highest number of fields that are shown for one list or object. */
export const MOST_CHILDREN = 5000;

/** All fields that occur in any item, with the values of the item at index `at`. */
export const schemaForItems = (items: readonly unknown[], at: number): SchemaField =>
  fieldOf(
    items[at] ?? {},
    items.filter((_, place) => place !== at),
    '',
    [],
  );

/** A text that stays the same when more items with the same keys are added. */
export const schemaKeys = (items: readonly unknown[]): string =>
  JSON.stringify([...valuesByKey(items).keys()].toSorted());

/**
 * `drawn` is the value in the shown item, or undefined if it does not have the field. `others` are the values in the
 * other items.
 */
function fieldOf(drawn: unknown, others: readonly unknown[], key: string, path: DataPath): SchemaField {
  // If the shown item has no value, the type is taken from another item.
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

/** The values for each key, in the order in which the keys first occur. */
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

/** The first keys. Limited, because a long list has as many keys as elements. */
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
  if (typeof value === 'number' || value instanceof LongNumber) return 'number';
  if (typeof value === 'object') return 'object';
  return typeof value === 'boolean' ? 'boolean' : 'text';
}
