import { exactNumber, isLongNumber } from '../../form/exact-number';
import { isRecord } from '../../value/is-record';
import { LongNumber, parseExactJson } from '../../json/long-number';
import { readableJson } from '../../json/readable-json';
import { cellText } from './cell-text';
import type { FieldChoice, NodeField, NodeType } from './node-type';
import { textOf } from './held-values';

export type Choice = FieldChoice['value'];

/** The keys of the node's fields that contain ids of credentials. */
export function credentialKeysOf(type: NodeType | null | undefined): string[] {
  return (type?.fields ?? []).filter(({ kind }) => kind === 'credential').map(({ key }) => key);
}

/**
 * All keys under which the workflow may read code or similar texts of the node. These can refer to other nodes without
 * being expressions.
 */
export function wholeTextKeysOf(type: NodeType | null | undefined): string[] {
  return (type?.fields ?? [])
    .filter((field) => field.wholeTextNamesNodes)
    .flatMap(({ key, n8nKeys = [] }) => [key, ...n8nKeys]);
}

/**
 * Converts a saved value to an option of a select. Only a `numeric` select keeps numbers, and all others compare texts.
 */
export function choiceOf(value: unknown, numeric = false): Choice {
  return numeric && typeof value === 'number' ? value : textOf(value);
}

/** The selected options of a select for several values, in whatever form they were saved. */
export function pickedChoices(value: unknown, numeric = false): Choice[] {
  if (value === null || value === undefined) return [];
  return (Array.isArray(value) ? value : [value]).map((each) => choiceOf(each, numeric));
}

/** Removes the option if it is selected, and otherwise adds it at the end. */
export function toggledChoices(picked: readonly Choice[], choice: Choice): Choice[] {
  return picked.includes(choice) ? picked.filter((each) => each !== choice) : [...picked, choice];
}

/** Whether the workflow treats the switch as on. `whenUnset` is the result if it has no value. */
export function switchIsOn(value: unknown, whenUnset = false): boolean {
  if (value === null || value === undefined) return whenUnset;
  if (typeof value === 'string') return ['true', '1'].includes(value.trim().toLowerCase());
  return value === true || value === 1;
}

const NUMBER_TEXT = /^[ \t\n\r\v\f]*[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?[ \t\n\r\v\f]*$/i;

/** The whole number that the workflow reads from a value. It may be infinite, so limit it to your own range. */
export function wholeNumberIn(held: unknown): number | null {
  const value = held instanceof LongNumber ? held.digits : held;
  const isNumber = typeof value === 'number' || (typeof value === 'string' && NUMBER_TEXT.test(value));
  // Adding 0 turns -0 into 0.
  return isNumber && !Number.isNaN(value) ? Math.trunc(Number(value)) + 0 : null;
}

/**
 * The number in a typed text, with all its digits. Null if the text is empty or not a number, or if the
 * number is too large for JavaScript, such as 1e400.
 */
export function numberFromText(text: string): number | LongNumber | null {
  if (!isLongNumber(text)) return exactNumber(text);
  if (!Number.isFinite(Number(text))) return null;
  // JSON allows no plus sign and no needless zeros in front, and has digits on both sides of a point.
  const digits = text
    .trim()
    .replace(/^\+/, '')
    .replace(/^(-?)0+(?=\d)/, '$1')
    .replace(/(?<!\d)\.(?=\d)/, '0.')
    .replace(/\.(?!\d)/, '');
  return new LongNumber(digits);
}

/** The text that a JSON field shows for a saved value. */
export const jsonFieldText = (value: unknown): string =>
  isRecord(value) ? readableJson(value) : cellText(value);

const JSON_PROBLEM = '內容不是合法的 JSON。';

export type JsonFieldValue = { ok: true; value: unknown } | { ok: false; problem: string };

/** The value to save for typed JSON. If there is a problem, the saved value is kept. */
export function jsonFieldValue(text: string): JsonFieldValue {
  if (text.trim() === '') return { ok: true, value: null };
  try {
    return { ok: true, value: parseExactJson(text) };
  } catch {
    return { ok: false, problem: JSON_PROBLEM };
  }
}

/** The text of a select without options. Not shown while they are being read, or after a failure. */
export function dynamicEmptyNote(
  { emptyNote }: Pick<NodeField, 'emptyNote'>,
  { isReading, error, choiceCount }: { isReading: boolean; error: string; choiceCount: number },
): string {
  return !isReading && error === '' && choiceCount === 0 ? (emptyNote ?? '') : '';
}
