import { isLongNumber } from '../../form/exact-number';
import { isEmailText } from '../../form/is-email-text';
import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { isKnownFieldType } from '../field/field-type-traits';

/** Texts that become a ticked 核取方塊, whatever its own texts are. */
export const FIXED_TRUE_WORDS: readonly string[] = ['是', 'true', '1', 'y'];

/** The site accepts exactly these formats, so that a text like "5" does not become a date. */
const DATE_SHAPES = [
  /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:?\d{2})?$/,
  /^\d{4}-\d{2}-\d{2} \d{2}:\d{2}(:\d{2})?$/,
  /^\d{4}-\d{2}-\d{2}$/,
  /^\d{4}\/\d{2}\/\d{2}$/,
];
export const isDateText = (text: string): boolean => DATE_SHAPES.some((shape) => shape.test(text));

type Options = CustomTableField['options'];

const never = () => false;

const READS_AS: Record<CustomTableFieldType, (text: string, options: Options) => boolean> = {
  string: (text) => text.length <= 1000,
  number: (text) => Number.isFinite(Number(text)) && !isLongNumber(text),
  datetime: isDateText,
  url: (text) => text.length <= 2048 && /^https?:\/\/\S*$/.test(text),
  email: (text) => text.length <= 255 && isEmailText(text),
  phone: (text) =>
    text.length <= 50 && /^[\d+\-()#xX ]+$/.test(text) && text.replaceAll(/\D/g, '').length >= 5,
  select: (text, options) => !!options?.some(({ name }) => name === text),
  user: isEmailText,
  checkbox: never,
  picture: never,
  relation: never,
  created_at: never,
  updated_at: never,
  created_by: never,
  row_id: never,
  rollup: never,
  formula: never,
};

/** Whether a text can be converted to a value of this type. */
export function readsAs(type: string, text: string, options: Options): boolean {
  const trimmed = text.trim();
  return trimmed !== '' && isKnownFieldType(type) && READS_AS[type](trimmed, options);
}
