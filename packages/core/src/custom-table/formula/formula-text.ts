/** Writes a text as a string literal of a formula. */
export const formulaText = (words: string): string => `"${withEscapes(words)}"`;

export const withEscapes = (words: string): string => words.replaceAll(/["\\]/g, '\\$&');

/** Removes the backslash before any character. */
export const withoutEscapes = (written: string): string => written.replaceAll(/\\([\s\S])/g, '$1');

/** The formula code that reads a field of the same row. */
export const propOf = (field: string): string => `prop(${formulaText(field)})`;

/** The formula code that reads a field of all rows linked by the 關聯 field. */
export const linkedPropOf = (relation: string, field: string): string =>
  `map(${propOf(relation)}, current.${propOf(field)})`;
