/*
 * Checks that moves skip disabled options and stop at the ends instead of starting over.
 */
import { expect, test } from 'vitest';
import { optionAfterMove, type OptionMove } from './option-moves';

/** Options with small letters are disabled. */
const options = [...'aBcDEf'].map((label) => ({
  value: label,
  label,
  disabled: label === label.toLowerCase(),
}));

test.each<[OptionMove, string, string]>([
  ['first', 'E', 'B'],
  ['last', 'B', 'E'],
  ['next', 'B', 'D'],
  ['prev', 'D', 'B'],
  ['next', 'E', 'none'],
  ['prev', 'B', 'none'],
  ['next', 'none', 'B'],
  ['prev', 'none', 'E'],
])('%s from %s leads to %s', (move, from, to) => {
  // For "none", `findIndex` returns -1, which means no row, so next starts at the top and prev at
  // the bottom.
  const row = options.findIndex((option) => option.label === from);
  expect(optionAfterMove(options, row, move)?.label ?? 'none').toBe(to);
});
