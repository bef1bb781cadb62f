/** In accounting, a negative number is written in brackets: (1,250) or $(1,250). */
const NEGATIVE_IN_BRACKETS = /^([A-Z]{0,3}\p{Sc} ?)?\(([^()]*\d[^()]*)\)$/iu;

/** Minus signs from web pages and office programs, which a number input does not accept. */
const PRINTED_MINUS = /[\u2212\u2013]/g;

/**
 * Full-width characters from Chinese input methods. `normalize` is not used, because it would also convert others: 25㎡
 * becomes 25m2.
 */
const FULL_WIDTH = /[\uff01-\uff5e]/g;
const FROM_FULL_WIDTH = 0xfee0;

/** If several cells of a spreadsheet are pasted, only the first one is used. */
const MORE_CELLS = /[\t\r\n].*/s;

const GROUPED = /(?<=\d),(?=\d{3}(?!\d))/g;
/** A currency may stand after the minus sign, as in -HK$5. The point in No.5 belongs to the word. */
const NUMBER =
  /(?:(?<![A-Za-z\d])-\s*(?:[A-Z]{0,3}\p{Sc}\s*)?)?(?:\d+(?:\.\d+)?|(?<!\p{L})\.\d+)(?:e[-+]?\d+)?/giu;
/** A multiplier after the number. Such a text is not pasted, because 3萬 and 45K would become 3 and 45. */
const TIMES = /^\s*(?:[百佰千仟萬万億亿兆]|k(?![a-z]))/i;

/**
 * The number in a pasted text, as a number input accepts it. Null if the text is not one number, such as 3~5, 1/2 or
 * 2026/12/28. The browser would join all their digits.
 */
export function pastedNumber(text: string): string | null {
  const cell = text
    .replaceAll(FULL_WIDTH, (letter) => String.fromCharCode(letter.charCodeAt(0) - FROM_FULL_WIDTH))
    .trim()
    .replace(MORE_CELLS, '')
    .replace(NEGATIVE_IN_BRACKETS, '-$2')
    .replaceAll(PRINTED_MINUS, '-')
    .replaceAll(GROUPED, '');
  const [number, another] = cell.matchAll(NUMBER);
  if (!number || another || TIMES.test(cell.slice(number.index + number[0].length))) return null;
  return number[0].replace(/[A-Z]{0,3}\p{Sc}|\s/giu, '');
}
