/*
 * Checks which pasted texts become one number with a clear sign, and which are refused.
 */
import { expect, test } from 'vitest';
import { pastedNumber } from './pasted-number';

// The minus in A-5 follows a letter and is dropped. Of several cells, only the first is read.
test.each([
  ['\u22125', '-5'],
  ['－５', '-5'],
  ['(1,234)', '-1234'],
  [' NT$ (1,234.5)\n', '-1234.5'],
  ['（3）', '-3'],
  ['NT$1,250.-', '1250'],
  ['-NT$ 1,234,567元', '-1234567'],
  ['-HK$1,250', '-1250'],
  ['-￥ 500', '-500'],
  ['€(500)', '-500'],
  ['No.12', '12'],
  ['咖啡 (3)', '3'],
  ['A-5', '5'],
  ['25㎡', '25'],
  ['5 kg', '5'],
  ['1.23E+08', '1.23E+08'],
  ['\t(1,250)\t1300\r\n2\t3\r\n', '-1250'],
])('%j is pasted into a number input as %j', (text, pasted) => {
  expect(pastedNumber(text)).toBe(pasted);
});

// 12,50 is read as two numbers, and 45K would be wrong as 45.
test.each(['3~5', '1/2', '2026/12/28', '(02) 2345', '12,50', '買5送1', '3萬', '5 千', '45K', '三百', ''])(
  '%j is not pasted into a number input',
  (text) => expect(pastedNumber(text)).toBeNull(),
);
