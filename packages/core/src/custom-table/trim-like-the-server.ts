/**
 * The characters that the site removes from both ends of a text: white space, invisible characters and NUL. Using the
 * same ones means that a text counts as empty here exactly when it does at the site.
 */
const TRIMMED: readonly (number | [from: number, to: number])[] = [
  0x0000,
  [0x0009, 0x000d],
  0x0020,
  0x0085,
  0x00a0,
  0x00ad,
  0x034f,
  0x061c,
  0x115f,
  0x1160,
  0x1680,
  0x17b4,
  0x17b5,
  0x180e,
  [0x2000, 0x200f],
  0x2028,
  0x2029,
  0x202f,
  0x205f,
  [0x2060, 0x2065],
  [0x206a, 0x206f],
  0x2800,
  0x3000,
  0x3164,
  0xfeff,
  0xffa0,
  0x1d159,
  [0x1d173, 0x1d17a],
  0xe0020,
];

const codes = new Set(
  TRIMMED.flatMap((entry) => {
    const [from, to] = typeof entry === 'number' ? [entry, entry] : entry;
    return Array.from({ length: to - from + 1 }, (_, step) => from + step);
  }),
);

// This is a loop, because a regular expression that looks for white space at the end is slow on a long text.

export function trimLikeTheServer(text: string): string {
  const start = firstKept(text);
  let end = text.length;
  while (end > start) {
    const pair = text.codePointAt(end - 2) ?? 0;
    const isPair = pair > 0xffff;
    if (!codes.has(isPair ? pair : text.charCodeAt(end - 1))) break;
    end -= isPair ? 2 : 1;
  }
  return text.slice(start, end);
}

export const isBlankLikeTheServer = (text: string): boolean => firstKept(text) === text.length;

function firstKept(text: string): number {
  let start = 0;
  while (start < text.length) {
    const code = text.codePointAt(start)!;
    if (!codes.has(code)) break;
    start += code > 0xffff ? 2 : 1;
  }
  return start;
}
