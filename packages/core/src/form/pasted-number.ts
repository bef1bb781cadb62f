/** In accounting, a negative number is written in brackets: (1,250) or $(1,250). */
const NEGATIVE_IN_BRACKETS = /^((?:NT|US)?\$ ?)?\(([^()]*\d[^()]*)\)$/i;

/** Minus signs from web pages and office programs, which a number input does not accept. */
const PRINTED_MINUS = /[\u2212\u2013]/g;

/**
 * Full-width characters from Chinese input methods. `normalize` is not used, because it would also convert others: 25㎡
 * becomes 25m2.
 */
const FULL_WIDTH = /[\uff01-\uff5e]/g;
const FROM_FULL_WIDTH = 0xfee0;

/**
 * If several cells of a spreadsheet are pasted, only the first one is used. The number input would join the digits of
 * all cells.
 */
const MORE_CELLS = /[\t\r\n].*/s;

/** Converts a pasted text so that a number input keeps its minus sign. The input itself removes other characters. */
export const pastedNumber = (text: string): string =>
  text
    .replaceAll(FULL_WIDTH, (letter) => String.fromCharCode(letter.charCodeAt(0) - FROM_FULL_WIDTH))
    .trim()
    .replace(MORE_CELLS, '')
    .replace(NEGATIVE_IN_BRACKETS, '-$2')
    .replaceAll(PRINTED_MINUS, '-');
