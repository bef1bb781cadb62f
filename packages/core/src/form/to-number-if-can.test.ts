/*
 * Fixes which typed texts become numbers: unfinished, hexadecimal and overflowing ones such as
 * "1e999" stay text.
 */
import { expect, test } from 'vitest';
import { toNumberIfCan } from './to-number-if-can';

test.each([
  ['12', 12],
  ['1.', 1],
  ['-.5', -0.5],
  ['1e3', 1000],
  ['', ''],
  [' ', ' '],
  ['-', '-'],
  ['12px', '12px'],
  ['0x10', '0x10'],
  ['1e999', '1e999'],
])('%j becomes %j', (text, value) => {
  expect(toNumberIfCan(text)).toBe(value);
});
