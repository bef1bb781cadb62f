import { isLongNumber } from '../form/exact-number';

/**
 * A number from the site that JavaScript would round, such as an order number with 19 digits. It is written back as it
 * was read, so that saving a workflow does not change it.
 */
export class LongNumber {
  /** How often a long number was written as JSON. */
  static written = 0;
  readonly digits: string;

  constructor(digits: string) {
    this.digits = digits;
  }

  toString(): string {
    return this.digits;
  }

  /** `printExactJson` writes a number. Other code gets a text, which at least has all digits. */
  toJSON(): string {
    LongNumber.written += 1;
    return this.digits;
  }
}

const TEXT_OR_NUMBER = /"(?:[^"\\]+|\\.)*"|-?\d[\d.e+-]*/gi;
/** Few texts contain this. All others are parsed without a closer look. */
const MAYBE_LONG = /[\d.]{16}|\de[+-]?\d{3}/i;

/** Like `JSON.parse`, but returns a `LongNumber` for each number that would be rounded. */
export function parseExactJson(text: string): unknown {
  if (!MAYBE_LONG.test(text)) return JSON.parse(text);
  // The parser would only return rounded numbers, so these are marked texts until it has ended.
  const mark = crypto.randomUUID();
  const marked = text.replaceAll(TEXT_OR_NUMBER, (token) =>
    token.startsWith('"') || !isLongNumber(token) ? token : `"${mark}${token}"`,
  );
  if (!marked.includes(mark)) return JSON.parse(text);
  return JSON.parse(marked, (_key, value: unknown) =>
    typeof value === 'string' && value.startsWith(mark) ? new LongNumber(value.slice(mark.length)) : value,
  );
}

/** Like `JSON.stringify`, but writes each `LongNumber` as a number. */
export function printExactJson(data: unknown): string | undefined {
  const before = LongNumber.written;
  const json = JSON.stringify(data) as string | undefined;
  if (LongNumber.written === before) return json;

  const mark = crypto.randomUUID();
  const marked = JSON.stringify(data, function (this: Record<string, unknown>, key, value: unknown) {
    const held = this[key];
    return held instanceof LongNumber ? mark + held.digits : value;
  });
  return marked.replaceAll(new RegExp(`"${mark}([^"]*)"`, 'g'), '$1');
}
