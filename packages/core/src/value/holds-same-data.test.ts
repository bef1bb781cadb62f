import { expect, test } from 'vitest';
import { LongNumber } from '../json/long-number';
import { holdsSameData } from './holds-same-data';

const nested = (inner: string): unknown => JSON.parse('{"a":['.repeat(20_000) + inner + ']}'.repeat(20_000));

test.each([
  [{ a: [1, { b: null }], c: 2 }, { c: 2, a: [1, { b: null }] }, true],
  [{ a: [1, { b: null }] }, { a: [1, { b: 0 }] }, false],
  [{ a: undefined, b: 1 }, { b: 1 }, true],
  [{ a: undefined }, { b: null }, false],
  [[1, 2], [1], false],
  // Sites may write an empty record as an empty list.
  [{ a: [] }, { a: {} }, true],
  [[], { a: 1 }, false],
  [new LongNumber('4000123412341234567'), new LongNumber('4000123412341234567'), true],
  [new LongNumber('4000123412341234567'), new LongNumber('4000123412341234568'), false],
  [null, {}, false],
  [NaN, NaN, true],
])('%j and %j hold the same data: %s', (first, second, isSame) =>
  expect([holdsSameData(first, second), holdsSameData(second, first)]).toEqual([isSame, isSame]),
);

test('data of any depth can be compared', () => {
  expect(holdsSameData(nested('1'), nested('1'))).toBe(true);
  expect(holdsSameData(nested('1'), nested('2'))).toBe(false);
});
