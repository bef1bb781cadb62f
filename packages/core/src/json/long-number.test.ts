/*
 * Checks that numbers which JavaScript would round keep their digits when JSON is read and written
 * again. Texts go through `parseExactJson` and come back through `printExactJson` or
 * `compactJson`, which must give the same text. The remaining cases cover how a long number is
 * shown, very deep or long data, and texts that are not JSON.
 */
import { expect, it } from 'vitest';
import * as v from 'valibot';
import { idAsText } from '../http/endpoint';
import { cellText } from '../workflow/node-form/cell-text';
import { compactJson, readableJson } from './readable-json';
import { hasSameJson } from './has-same-json';
import { LongNumber, parseExactJson, printExactJson } from './long-number';

it.each([
  '{"order_id":4000123412341234567,"next":[4000123412341234568,-9007199254740993]}',
  '{"a":0.1234567890123456789012,"b":1e400,"c":12345678.123456789012}',
  String.raw`{"4000123412341234567":"\"4000123412341234567, \\","n":4000123412341234567}`,
])('%s is written as it was read', (text) => {
  const data = parseExactJson(text);
  expect(printExactJson(data)).toBe(text);
  expect(compactJson({ ...(data as object) })).toBe(text);
  expect(hasSameJson(data, parseExactJson(text))).toBe(true);
  expect(hasSameJson(data, JSON.parse(text))).toBe(false);
  // `toJSON` gives the digits as a text. A rounded id would be printed with zeros at its end, just
  // before the comma.
  expect(JSON.stringify(data)).not.toContain('00,');
});

it('keeps a normal number, and shows a long one with all digits', () => {
  // The id is in quotes, so it stays a text. The two long numbers in the list come back as normal
  // numbers, because they equal what `JSON.parse` makes of them.
  const text = '{"id":"4000123412341234567","n":[1.5,1000000000000000000000,0.10000000000000001]}';
  expect(parseExactJson(text)).toEqual(JSON.parse(text));
  const long = new LongNumber('4000123412341234567');
  expect([readableJson(long), v.parse(idAsText, long)]).toEqual([long.digits, long.digits]);
  expect(cellText({ long })).toBe('{"long":4000123412341234567}');
  expect(printExactJson(undefined)).toBeUndefined();
});

it('reads data of any depth and long texts with many escapes', () => {
  const deep = `${'['.repeat(20_000)}4000123412341234567${']'.repeat(20_000)}`;
  expect(compactJson(parseExactJson(deep))).toBe(deep);
  // `JSON.parse` makes `__proto__` an own key, so putting a `LongNumber` there replaces its value
  // and not the object's prototype.
  const escapes = `{"text":"${String.raw`\n\"`.repeat(5_000_000)}","__proto__":4000123412341234567}`;
  expect(printExactJson(parseExactJson(escapes))).toBe(escapes);
});

// `JSON.parse` sees the text before long numbers are marked. Marking first would put the key of
// the third text in quotes and so make it valid.
it.each([
  `4000123412341234567 "${'a'.repeat(100)}`,
  '{"n":04000123412341234567}',
  '{4000123412341234567:1}',
  '[4000123412341234567.]',
])('refuses what is not JSON, without a long search: %s', (text) =>
  expect(() => parseExactJson(text)).toThrow(SyntaxError),
);
