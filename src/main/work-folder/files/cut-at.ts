/*
 * Lengths are in UTF-16 code units. A surrogate pair is never split, because JSON would contain the half, and a
 * strict parser on the site would then refuse the whole answer.
 */

/** Returns the beginning of a text, at most `most` long. */
export const cutAt = (text: string, most: number) =>
  text.length <= most ? text : withWholeEnd(text.slice(0, most));

/** Returns the end of a text, at most `most` long. */
export const lastOf = (text: string, most: number) =>
  text.length <= most ? text : withWholeStart(text.slice(text.length - most));

export const withWholeEnd = (text: string) =>
  /[\uD800-\uDBFF]/.test(text.slice(-1)) ? text.slice(0, -1) : text;

const withWholeStart = (text: string) => (/^[\uDC00-\uDFFF]/.test(text) ? text.slice(1) : text);
