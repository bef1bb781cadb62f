import { isLongNumber } from '../form/exact-number';

export type ExactJson = { ok: true; value: unknown } | { ok: false; reason: string };

/**
 * Parses JSON that a person typed or pasted. It refuses a number that JavaScript would round, such as a long id
 * without quotes. Throws if the text is not JSON.
 */
export function readExactJson(text: string): ExactJson {
  const value: unknown = JSON.parse(text);
  const number = longNumberIn(text);
  if (number === undefined) return { ok: true, value };
  return { ok: false, reason: `數字 ${number} 太長，會變成另一個數字。請在前後加上雙引號 "，改成文字。` };
}

function longNumberIn(json: string): string | undefined {
  // Few texts hold a number this long. The others need no closer look.
  if (!/[\d.]{16}|\de\+?\d{3}/i.test(json)) return undefined;
  // Once the escapes are removed, each quote begins or ends a string.
  const outsideTexts = json.replaceAll(/\\./g, '').replaceAll(/"[^"]*"/g, ' ');
  return outsideTexts.match(/-?\d[\d.e+-]*/gi)?.find(isLongNumber);
}
