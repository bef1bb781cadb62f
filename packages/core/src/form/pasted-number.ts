/** In accounting, a negative number is written in brackets: (1,250) or $(1,250). But (3 則) is a count. */
const NEGATIVE_IN_BRACKETS = /^(?:[A-Z]{0,3}\p{Sc} ?)?\(([^()]*\d\s*[%元\p{Sc}]?)\s*\)元?$/iu;

/** Minus signs from web pages and office programs, which a number input does not accept. */
const PRINTED_MINUS = /[\u2010-\u2013\u2212\ufe63]|(?:負|零下)(?=\s*\d)/g;

/**
 * Full-width characters from Chinese input methods. `normalize` is not used, because it would also convert others: 25㎡
 * becomes 25m2.
 */
const FULL_WIDTH = /[\uff01-\uff5e]/g;
const FROM_FULL_WIDTH = 0xfee0;

/** If several cells of a spreadsheet are pasted, only the first one is used. */
const MORE_CELLS = /[\t\r\n].*/s;

/** The point in No.5 belongs to the word, and the one in 總計...5 to the dots. */
const NUMBER = /(?:(?:[1-9]\d{0,2}(?:,\d{3})+(?!\d)|\d+)(?:\.\d+)?|(?<![\p{L}.])\.\d+)(?:e[-+]?\d+)?/giu;

/** A minus sign before the number or its currency: -5, -HK$ 5 or -TWD 5. The one in A-5 may be a hyphen. */
const MINUS = /(?:^-\s*|(?<![\p{L}/])-)(?:[A-Z]{0,3}\p{Sc}\s*|(?<=-)[A-Z]{3}\s*)?$/iu;
/**
 * Any other sign before the number, as in 虧損 (5), may also make it negative. The hyphen of T-shirt 5, the one before the
 * colon in the list item "- 售價：5", and the dash of 總價——5 do not.
 */
const UNCLEAR_SIGN = /(?:\B-|-(?![a-z]{3})|^[—―]|:\s*[—―])[^:]*$|[±▲▼△▽]|\([^()]*$/;
/** After the number, 5- may be negative or a price, and 3萬, 10多萬, 45K and 5½ are not 3, 10, 45 and 5. */
const UNCLEAR_END =
  /^(?!\s-\s\p{L})\s*(?:[-)\p{No}]|[多餘幾]?\s*[百佰千仟萬万億亿兆]|[kKMB](?![A-Za-z])|[mb]illion)/u;

/**
 * The number in a pasted text, as a number input accepts it. Null if its sign is unclear, or if the text is not one
 * number, such as 3~5, 1/2 or 2026/12/28. The browser would join all their digits.
 */
export function pastedNumber(text: string): string | null {
  const cell = text
    .replaceAll(FULL_WIDTH, (letter) => String.fromCharCode(letter.charCodeAt(0) - FROM_FULL_WIDTH))
    .trim()
    .replace(MORE_CELLS, '')
    .replace(NEGATIVE_IN_BRACKETS, '-$1')
    .replaceAll(PRINTED_MINUS, '-');
  const [number, another] = cell.matchAll(NUMBER);
  if (!number || another) return null;
  const before = cell.slice(0, number.index);
  const isNegative = MINUS.test(before);
  if (!isNegative && UNCLEAR_SIGN.test(before)) return null;
  if (UNCLEAR_END.test(cell.slice(number.index + number[0].length))) return null;
  return (isNegative ? '-' : '') + number[0].replaceAll(',', '');
}
