export type FormulaKind = 'text' | 'number' | 'boolean' | 'date' | 'person' | 'row';

export interface FormulaType {
  kind: FormulaKind;
  isList: boolean;
  /** The table of the rows. Only set if the items are rows. */
  tableId?: string | null;
}

/**
 * A time is in ISO form, a person and a row go by their id. The `FormulaType` beside an item says which of these it is.
 */
export type FormulaItem = string | number | boolean;

/** Every value is a list of items: one for a single value, none for an empty one. */
export type FormulaItems = readonly FormulaItem[];

export const KIND_NAMES: Record<FormulaKind, string> = {
  text: '文字',
  number: '數字',
  boolean: '是或否',
  date: '日期',
  person: '人員',
  row: '資料',
};

export const typeName = ({ kind, isList }: FormulaType): string =>
  isList ? `列表（${KIND_NAMES[kind]}）` : KIND_NAMES[kind];

export const one = (kind: FormulaKind): FormulaType => ({ kind, isList: false });

/**
 * Removes the error of binary fractions, so that 0.1 and 0.2 add up to 0.3. Whole numbers have none, and large amounts
 * keep their cents.
 */
export function roundedNumber(number: number): number {
  if (Number.isSafeInteger(number)) return number;
  const digits = Math.ceil(Math.log10(Math.abs(number))) + 2;
  return Number(number.toPrecision(Math.min(Math.max(digits, 12), 15)));
}
