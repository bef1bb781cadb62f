/** In the books, a loss stands in brackets: (1,250) or $(1,250). */
const LOSS = /^((?:NT|US)?\$ ?)?\(([^()]*\d[^()]*)\)$/i;

/** Web pages and office programs write a minus that no number box knows. */
const PRINTED_MINUS = /[\u2212\u2013]/g;

/** A pasted text whose minus a number box keeps. The box itself drops what is no part of a number. */
export const pastedNumber = (text: string): string =>
  text.normalize('NFKC').trim().replace(LOSS, '-$2').replaceAll(PRINTED_MINUS, '-');
