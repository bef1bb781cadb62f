import { expect, test } from 'vitest';
import { pastedNumber } from './pasted-number';

test.each([
  ['\u22125', '-5'],
  ['－５', '-5'],
  ['(1,234)', '-1,234'],
  [' NT$ (1,234.5)\n', '-1,234.5'],
  ['（3）', '-3'],
  ['NT$1,250', 'NT$1,250'],
  ['(02) 2345', '(02) 2345'],
  ['咖啡 (3)', '咖啡 (3)'],
  ['25㎡', '25㎡'],
  ['\t(1,250)\t1300\r\n2\t3\r\n', '-1,250'],
])('%j is pasted into a number input as %j', (text, pasted) => {
  expect(pastedNumber(text)).toBe(pasted);
});
