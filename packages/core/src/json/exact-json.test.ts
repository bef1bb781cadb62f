/*
 * Checks that JSON text is refused only if a number outside its strings would change when parsed,
 * and that the refusal quotes that number.
 */
import { expect, it } from 'vitest';
import { readExactJson } from './exact-json';

// The escaped quotes matter: taken as the end of a string, one would expose the digits behind it.
it.each([
  ['{"order_id": 4000123412341234567}', '4000123412341234567'],
  [String.raw`{"a\"": "\\", "b": [-9007199254740993]}`, '-9007199254740993'],
  ['[1e400]', '1e400'],
  ['{"order_id": "4000123412341234567"}', undefined],
  [String.raw`["\" 4000123412341234567"]`, undefined],
  ['[0.10000000000000001, 1000000000000000000000, 121.56541770000001]', undefined],
])('%s is refused only for a number that would change', (text, number) => {
  const read = readExactJson(text);
  expect(read).toEqual(
    number === undefined
      ? { ok: true, value: JSON.parse(text) as unknown }
      : { ok: false, reason: expect.stringContaining(`數字 ${number} 太長`) as string },
  );
});
