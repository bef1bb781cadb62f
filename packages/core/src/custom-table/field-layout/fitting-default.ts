import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { isWebAddress } from '../../text/is-web-address';
import { toNumberIfCan } from '../../form/to-number-if-can';
import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { isKnownFieldType } from '../field/field-type-traits';
import { listValueOf } from '../field-input/typed-values';

/** The default value of a 日期時間 field that means the time at which the row is made. */
export const CURRENT_MOMENT = 'now';

export type FieldWithDefault = Pick<CustomTableField, 'type'> &
  Partial<Pick<CustomTableField, 'options' | 'datetime_mode'>>;

/**
 * A view's default value without parts that the field no longer accepts, such as a deleted option, or a value from
 * before its type was changed. The site would refuse them in every new row. Undefined if nothing is left.
 */
export function fittingDefault(field: FieldWithDefault, value: unknown): unknown {
  const { type } = field;
  if (!isKnownFieldType(type)) return value;
  const items = listValueOf(value);
  const left = items.filter((item) => FITS[type](item, field));
  if (left.length === items.length) return value;
  return Array.isArray(value) && left.length > 0 ? left : undefined;
}

type Fits = (item: unknown, field: FieldWithDefault) => boolean;

/** Why typed words do not suit the type of their field. Null if they do. */
export function misfitLineOf({ type }: FieldWithDefault, value: unknown): string | null {
  const rule = isKnownFieldType(type) ? WORDS_OF_TYPE[type] : undefined;
  return rule && listValueOf(value).some((item) => !rule.accepts(String(item))) ? rule.misfit : null;
}

const WORDS_OF_TYPE: Partial<
  Record<CustomTableFieldType, { accepts(words: string): boolean; misfit: string }>
> = {
  url: { accepts: isWebAddress, misfit: '預設值不是網址。' },
  email: { accepts: (words) => /\S@\S/.test(words), misfit: '預設值不是電子郵件地址。' },
  phone: { accepts: (words) => /\d/.test(words), misfit: '預設值不是電話號碼。' },
};

const isText: Fits = (item) => typeof item === 'string';
const isFittingText: Fits = (item, field) => typeof item === 'string' && misfitLineOf(field, item) === null;
const always: Fits = () => true;

const FITS: Record<CustomTableFieldType, Fits> = {
  string: isText,
  number: (item) =>
    typeof item === 'number' || (isFilledText(item) && typeof toNumberIfCan(item) === 'number'),
  datetime(item, { datetime_mode: mode }) {
    if (item === CURRENT_MOMENT) return true;
    const moment = mode === 'range' ? isPlainRecord(item) && item.start : item;
    return typeof moment === 'string' && !Number.isNaN(Date.parse(moment));
  },
  checkbox: (item) => typeof item === 'boolean',
  url: isFittingText,
  email: isFittingText,
  phone: isFittingText,
  select: (item, { options }) => !options || options.some(({ id }) => id === item),
  // The site sends each person with a name. A person without a name no longer exists.
  user: (item) => isFilledText(isPlainRecord(item) ? item.name : item),
  picture: (item) => isPlainRecord(item) || isFilledText(item),
  relation: always,
  created_at: always,
  updated_at: always,
  created_by: always,
  row_id: always,
  rollup: always,
  formula: always,
};
