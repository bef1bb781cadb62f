/** Stars and underscores that Markdown would treat as emphasis, but that are meant as text. */
const TEXT_SIGNS = [
  // A multiplication sign between two numbers, also after a unit: 120cm*60cm
  String.raw`(?<=\d[^\s\d*_]{0,3})\*(?=\d)`,
  // Masked digits, and blanks to fill in: 0912**5678, 0912***678, 4311-****-1234, 姓名(____)
  String.raw`(?<=\d)\*{2,3}(?=\d)|\*{4,}|_{4,}`,
  // The mouth of an emoticon: ^_^ >_< =_=
  String.raw`(?<=([\^=@;~-]))_+(?=\1)|(?<=[<>])_+(?=[<>])`,
];

/**
 * Replaces a sign by one other character, because the parser's copy of the text must keep its length. The parser itself
 * uses "a" and "+".
 */
const MASK = 'x';

export const maskTextSigns = maskOf(TEXT_SIGNS);

export function maskOf(patterns: readonly string[]): (masked: string) => string {
  const signs = new RegExp(patterns.join('|'), 'gu');
  return (masked) => masked.replace(signs, (found) => MASK.repeat(found.length));
}

/**
 * Whether the sign at the start of `source` was masked here. `source` is the rest of the text, and `masked` is the copy
 * of the whole text.
 */
export function isMaskedSign(source: string, masked: string): boolean {
  return /^[*_~]/.test(source) && masked[masked.length - source.length] === MASK;
}
