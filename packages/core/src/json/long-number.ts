import { isLongNumber } from '../form/exact-number';

/**
 * A number from the site that JavaScript would round, such as an order number with 19 digits. It is written back as it
 * was read, so that saving a workflow does not change it.
 */
export class LongNumber {
  /** How often a long number was written as JSON. `printExactJson` notices by this whether its data has any. */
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

/** Finds what may be a long number. Few texts contain one, and all others are parsed in the usual way. */
const MAYBE_LONG = /(?<![^\s[,:])-?(?:[\d.]{16}|[\d.]+e[+-]?\d{3})/i;
/** Without the bound, a text of millions of escapes would overflow the stack once a page has run very many searches. */
const ESCAPES_QUOTE_OR_NUMBER = /(?:\\.){1,1000}|"|-?\d[\d.e+-]*/gi;

/** Like `JSON.parse`, but returns a `LongNumber` for each number that would be rounded. */
export function parseExactJson(text: string): unknown {
  // This also refuses a text that is not JSON, so the search below finds the end of each string.
  const rounded: unknown = JSON.parse(text);
  if (!MAYBE_LONG.test(text)) return rounded;

  const mark = crypto.randomUUID();
  let isInText = false;
  const marked = text.replaceAll(ESCAPES_QUOTE_OR_NUMBER, (token) => {
    if (token === '"') isInText = !isInText;
    return isInText || !isLongNumber(token) ? token : `"${mark}${token}"`;
  });
  return marked === text ? rounded : withLongNumbers(JSON.parse(marked), mark);
}

/** Replaces each marked text. Not recursive, because deep data would overflow the stack. */
function withLongNumbers(parsed: unknown, mark: string): unknown {
  const whole = { parsed };
  const left: Record<string, unknown>[] = [whole];
  for (let record = left.pop(); record; record = left.pop()) {
    for (const [key, value] of Object.entries(record)) {
      if (typeof value === 'object' && value !== null) left.push(value as Record<string, unknown>);
      else if (typeof value === 'string' && value.startsWith(mark))
        record[key] = new LongNumber(value.slice(mark.length));
    }
  }
  return whole.parsed;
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
