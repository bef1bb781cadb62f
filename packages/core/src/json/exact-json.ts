import { isLongNumber } from '../form/exact-number';

export type ExactJson = { ok: true; value: unknown } | { ok: false; reason: string };

/**
 * Reads JSON that a person typed, pasted or opened. It refuses a number that would become another one, such as a long
 * id without quotes. Throws for a text that is no JSON.
 */
export function readExactJson(text: string): ExactJson {
  const value: unknown = JSON.parse(text);
  const number = longNumberIn(text);
  if (number === undefined) return { ok: true, value };
  return { ok: false, reason: `數字 ${number} 太長，會變成另一個數字。請在前後加上雙引號 "，改成文字。` };
}

function longNumberIn(json: string): string | undefined {
  // Nearly no text holds so many digits, and only then is it worth a closer look.
  if (!/[\d.]{16}|\de\+?\d{3}/i.test(json)) return undefined;
  // Without escapes, each quote begins or ends a text.
  const outsideTexts = json.replaceAll(/\\./g, '').replaceAll(/"[^"]*"/g, ' ');
  return outsideTexts.match(/-?\d[\d.e+-]*/gi)?.find(isLongNumber);
}
