/*
 * Checks which pairs count as the same JSON text, including key order, undefined values and very
 * deep nesting.
 */
import { expect, it } from 'vitest';
import { hasSameJson } from './has-same-json';

const deep = () => JSON.parse('['.repeat(5000) + ']'.repeat(5000)) as unknown;

it.each([
  [{ a: 1, b: [null, { c: 'x' }] }, { a: 1, b: [null, { c: 'x' }] }, true],
  [{ a: 1, b: 2 }, { b: 2, a: 1 }, false],
  [{ a: 1, b: undefined }, { a: 1 }, true],
  [{ 0: 'a' }, ['a'], false],
  [{}, null, false],
  [[1], [1, 2], false],
  ['1', 1, false],
  // Values that are nested this deep always count as different.
  [deep(), deep(), false],
])('compares two values as JSON texts', (one, other, isSame) => {
  expect(hasSameJson(one, other)).toBe(isSame);
  // This holds even for the arrays nested 5000 deep, because identity is tested before depth.
  expect(hasSameJson(one, one)).toBe(true);
});
