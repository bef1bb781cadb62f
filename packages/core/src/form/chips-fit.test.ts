/*
 * Checks the limits of `fittingChips` to the pixel.
 */
import { expect, test } from 'vitest';
import { fittingChips } from './chips-fit';

// Three chips need 90 + 8 = 98, two with the mark 64 + 4 + 22 = 90.
test.each([
  ['all chips fit exactly', 98, 3],
  ['all but one fit, and the "+1" takes its place', 97, 2],
  ['two chips would fit, but not together with the "+1"', 89, 1],
  ['the first chip is longer than the line', 29, 0],
])('the number of visible chips if %s', (_, line, count) => {
  expect(fittingChips({ chips: [30, 30, 30], line, mark: 22, gap: 4 })).toBe(count);
});
