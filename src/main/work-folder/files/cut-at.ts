/*
 * Lengths count UTF-16 code units, and no cut leaves half of a surrogate pair: JSON would carry the half, and a
 * strict reader on the site would then refuse the whole answer.
 */

/** The start of a text, at most `most` long. */
export const cutAt = (text: string, most: number) =>
  text.length <= most ? text : withWholeEnd(text.slice(0, most));

/** The end of a text, at most `most` long. */
export const lastOf = (text: string, most: number) =>
  text.length <= most ? text : withWholeStart(text.slice(text.length - most));

export const withWholeEnd = (text: string) =>
  /[\uD800-\uDBFF]/.test(text.slice(-1)) ? text.slice(0, -1) : text;

const withWholeStart = (text: string) => (/^[\uDC00-\uDFFF]/.test(text) ? text.slice(1) : text);
