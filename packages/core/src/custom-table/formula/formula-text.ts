/** A text as it stands in a formula. */
export const formulaText = (words: string): string => `"${withEscapes(words)}"`;

export const withEscapes = (words: string): string => words.replaceAll(/["\\]/g, '\\$&');

/** A backslash keeps the character after it, whatever that is. */
export const withoutEscapes = (written: string): string => written.replaceAll(/\\([\s\S])/g, '$1');

/** Reads a field of the formula's own row. */
export const propOf = (field: string): string => `prop(${formulaText(field)})`;

/** Reads a field of every row that the 關聯 field links to. */
export const linkedPropOf = (relation: string, field: string): string =>
  `map(${propOf(relation)}, current.${propOf(field)})`;
