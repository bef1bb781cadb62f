/** In the books, a loss stands in brackets: (1,250) or $(1,250). */
const LOSS = /^((?:NT|US)?\$ ?)?\(([^()]*\d[^()]*)\)$/i;

/** Web pages and office programs write a minus that no number box knows. */
const PRINTED_MINUS = /[\u2212\u2013]/g;

/** As a Chinese input method types them. `normalize` would also make digits of others: 25㎡ becomes 25m2. */
const FULL_WIDTH = /[\uff01-\uff5e]/g;
const FROM_FULL_WIDTH = 0xfee0;

/** Of several cells of a spreadsheet the first one counts: the box would make one number of all their digits. */
const MORE_CELLS = /[\t\r\n].*/s;

/** A pasted text whose minus a number box keeps. The box itself drops what is no part of a number. */
export const pastedNumber = (text: string): string =>
  text
    .replaceAll(FULL_WIDTH, (letter) => String.fromCharCode(letter.charCodeAt(0) - FROM_FULL_WIDTH))
    .trim()
    .replace(MORE_CELLS, '')
    .replace(LOSS, '-$2')
    .replaceAll(PRINTED_MINUS, '-');
