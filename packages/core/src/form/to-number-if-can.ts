const NUMBER = /^\s*[-+]?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?\s*$/i;

/** The number that a typed text stands for, or the text itself: "1." is 1, an empty box is no 0. */
export function toNumberIfCan(text: string): string | number {
  const number = NUMBER.test(text) ? Number(text) : NaN;
  return Number.isFinite(number) ? number : text;
}
