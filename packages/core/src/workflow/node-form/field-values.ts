import { isRecord } from '../../value/is-record';
import { exactNumber } from '../../form/exact-number';
import { readExactJson } from '../../json/exact-json';
import { readableJson } from '../../json/readable-json';
import { cellText } from './cell-text';
import type { FieldChoice, NodeField, NodeType } from './node-type';
import { textOf } from './held-values';

export type Choice = FieldChoice['value'];

/** The keys under which a node of the type holds ids of credentials. */
export function credentialKeysOf(type: NodeType | null | undefined): string[] {
  return (type?.fields ?? []).filter(({ kind }) => kind === 'credential').map(({ key }) => key);
}

/** The keys under which a node of the type holds texts, such as code, that name nodes without being an Expression. */
export function wholeTextKeysOf(type: NodeType | null | undefined): string[] {
  return (type?.fields ?? []).filter((field) => field.wholeTextNamesNodes).map(({ key }) => key);
}

/** A saved value as a choice of a picker. Only a `numeric` picker keeps numbers, all others compare texts. */
export function choiceOf(value: unknown, numeric = false): Choice {
  return numeric && typeof value === 'number' ? value : textOf(value);
}

/** What a picker of many holds, whatever shape was saved. */
export function pickedChoices(value: unknown, numeric = false): Choice[] {
  if (value === null || value === undefined) return [];
  return (Array.isArray(value) ? value : [value]).map((each) => choiceOf(each, numeric));
}

/** Takes the choice out of the picked ones, or adds it at the end. */
export function toggledChoices(picked: readonly Choice[], choice: Choice): Choice[] {
  return picked.includes(choice) ? picked.filter((each) => each !== choice) : [...picked, choice];
}

/** Whether the run reads the switch as on. `whenUnset` is what a switch that holds nothing counts as. */
export function switchIsOn(value: unknown, whenUnset = false): boolean {
  if (value === null || value === undefined) return whenUnset;
  if (typeof value === 'string') return ['true', '1'].includes(value.trim().toLowerCase());
  return value === true || value === 1;
}

const NUMBER_TEXT = /^[ \t\n\r\v\f]*[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?[ \t\n\r\v\f]*$/i;

/** The whole number as which the run reads the value. It may be infinite: hold it inside your own range. */
export function wholeNumberIn(value: unknown): number | null {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && NUMBER_TEXT.test(value));
  // Adding 0 turns -0 into 0.
  return isNumber && !Number.isNaN(value) ? Math.trunc(Number(value)) + 0 : null;
}

/** What a number box holds. An empty box holds null, never 0. */
export function numberFromText(text: string): number | null {
  return exactNumber(text);
}

/** What a JSON box shows for a saved value. */
export const jsonFieldText = (value: unknown): string =>
  isRecord(value) ? readableJson(value) : cellText(value);

export const JSON_PROBLEM = '內容不是合法的 JSON。';

export type JsonFieldValue = { ok: true; value: unknown } | { ok: false; problem: string };

/** What typed JSON saves. With a problem, the saved value stays as it is. */
export function jsonFieldValue(text: string): JsonFieldValue {
  if (text.trim() === '') return { ok: true, value: null };
  try {
    const read = readExactJson(text);
    return read.ok ? read : { ok: false, problem: read.reason };
  } catch {
    return { ok: false, problem: JSON_PROBLEM };
  }
}

/** The line of a picker for which the site has no choices. It never stands over a read under way or a failed one. */
export function dynamicEmptyNote(
  { emptyNote }: Pick<NodeField, 'emptyNote'>,
  { isReading, error, choiceCount }: { isReading: boolean; error: string; choiceCount: number },
): string {
  return !isReading && error === '' && choiceCount === 0 ? (emptyNote ?? '') : '';
}
