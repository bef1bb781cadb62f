/** Stars and underscores that look like emphasis to Markdown, but are written as text. */
const TEXT_SIGNS = [
  // "Times" between two numbers, the first perhaps with its unit: 120cm*60cm
  String.raw`(?<=\d[^\s\d*_]{0,3})\*(?=\d)`,
  // Hidden digits and blanks to fill in: 0912**5678, 0912***678, 4311-****-1234, 姓名(____)
  String.raw`(?<=\d)\*{2,3}(?=\d)|\*{4,}|_{4,}`,
  // The mouth of a face: ^_^ >_< =_=
  String.raw`(?<=([\^=@;~-]))_+(?=\1)|(?<=[<>])_+(?=[<>])`,
];

/** The parser masks with "a" and "+". Its copy of the text must keep its length. */
const MASK = 'x';

export const maskTextSigns = maskOf(TEXT_SIGNS);

export function maskOf(patterns: readonly string[]): (masked: string) => string {
  const signs = new RegExp(patterns.join('|'), 'gu');
  return (masked) => masked.replace(signs, (found) => MASK.repeat(found.length));
}

/** Whether `source`, the end of the text that `masked` is a copy of, begins with a sign that was masked here. */
export function isMaskedSign(source: string, masked: string): boolean {
  return /^[*_~]/.test(source) && masked[masked.length - source.length] === MASK;
}
