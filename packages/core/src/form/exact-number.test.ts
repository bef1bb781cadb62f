/*
 * Checks both functions on the same texts, since `exactNumber` gives null for a long number and
 * also for a text that is no number.
 */
import { describe, expect, it } from 'vitest';
import { exactNumber, isLongNumber } from './exact-number';

describe('a number that JavaScript would round', () => {
  it.each([
    '4000123412341234567',
    '400012341234123456',
    '-9007199254740993',
    '1234567890123456.78',
    '0.1234567890123456789',
    '1e999',
    '1e-999',
    '9'.repeat(400),
  ])('is refused: %s', (text) => expect([isLongNumber(text), exactNumber(text)]).toEqual([true, null]));

  // "1,000" is not long but still null. 4000000000000000000000 counts as one digit, because zeros
  // at the end are dropped.
  it.each([
    ['9007199254740991', 9007199254740991],
    ['1,000', null],
    ['-1250.50', -1250.5],
    ['0.30000000000000004', 0.1 + 0.2],
    ['0.10000000000000001', 0.1],
    ['121.56541700000001', 121.56541700000001],
    ['4000000000000000000000', 4e21],
    ['0.000', 0],
    ['1.', 1],
    ['', null],
  ])('but not %j', (text, number) => {
    expect(isLongNumber(text)).toBe(false);
    expect(exactNumber(text)).toBe(number);
  });

  // The last letter makes the pattern fail only after it has read all digits.
  it('is looked for quickly in a long text of digits', () =>
    expect(isLongNumber(`${'9'.repeat(400_000)}a`)).toBe(false));
});
