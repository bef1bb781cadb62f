import { isLongNumber } from '../../form/exact-number';
import { rowKeys } from '../../form/row-keys';
import { toNumberIfCan } from '../../form/to-number-if-can';
import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { isKnownFieldType } from '../field/field-type-traits';
import { unknownValueText } from '../field/unknown-value-text';
import { trimLikeTheServer } from '../trim-like-the-server';

type TypedField = Pick<CustomTableField, 'type'>;

export type TextInputType = 'text' | 'number' | 'url' | 'email' | 'tel';

/** Null for types whose values are not typed. */
const TEXT_INPUT_OF_TYPE: Record<CustomTableFieldType, TextInputType | null> = {
  string: 'text',
  number: 'number',
  datetime: null,
  checkbox: null,
  url: 'url',
  email: 'email',
  phone: 'tel',
  select: null,
  user: null,
  picture: null,
  relation: null,
  created_at: null,
  updated_at: null,
  created_by: null,
  row_id: null,
  rollup: null,
  formula: null,
};

const isTypedAsText = ({ type }: TypedField): boolean =>
  isKnownFieldType(type) && TEXT_INPUT_OF_TYPE[type] !== null;

/** The `type` of the HTML input for one typed value. */
export const textInputType = ({ type }: TypedField): TextInputType =>
  (isKnownFieldType(type) && TEXT_INPUT_OF_TYPE[type]) || 'text';

/** Whether the text may have several lines. A single-line input would drop the line breaks and change the value. */
export const keepsLineBreaks = ({ type }: TypedField): boolean => type === 'string';

/** The text for the input of a field with a single value. Empty for a value that cannot have been typed. */
export function oneValueOf(value: unknown): string {
  const one: unknown = [value].flat()[0];
  return typeof one === 'string' || typeof one === 'number' ? String(one) : '';
}

/** The text that was typed for a value, with a line for each entry. Empty for a value that was chosen instead. */
export const typedWordsOf = (field: TypedField | null | undefined, value: unknown): string =>
  field && isTypedAsText(field)
    ? listValueOf(value)
        .map((entry) => unknownValueText(entry))
        .join('\n')
    : '';

/** Converts typed text to a value. Null if the text is empty. */
export function typedValue({ type }: TypedField, typed: string): string | number | null {
  const text = textInputType({ type }) === 'text' ? typed : trimLikeTheServer(typed);
  if (text === '') return null;
  if (type === 'number') return toNumberIfCan(text);
  // The site refuses an address without its scheme.
  return type === 'url' && BARE_ADDRESS.test(text) ? `https://${text}` : text;
}

/** A host name with a dot, and what may follow it. */
const BARE_ADDRESS = /^[^\s/:@?#{}]+\.[^\s/:@?#{}]+(:\d+)?([/?#]\S*)?$/;

/** The entries of a field with several values, as they are stored. */
export const listValueOf = (value: unknown): unknown[] =>
  [value].flat().filter((entry) => entry !== null && entry !== undefined && entry !== '');

/** Null if the text is not valid for the field. */
export function listAfterAdd(field: TypedField, list: readonly unknown[], text: string): unknown[] | null {
  const added = typedValue(field, trimLikeTheServer(text));
  if (added === null) return null;
  // A number that is too long is accepted here, because the site explains why it refuses it.
  if (field.type === 'number' && typeof added !== 'number' && !isLongNumber(added)) return null;
  return [...list, added];
}

export const listAfterRemove = (list: readonly unknown[], place: number): unknown[] =>
  list.filter((_, index) => index !== place);

export function textChipsOf(list: readonly unknown[]): { id: string; label: string }[] {
  const labels = list.map((entry) => unknownValueText(entry));
  return rowKeys(labels).map((id, place) => ({ id, label: labels[place]! }));
}
