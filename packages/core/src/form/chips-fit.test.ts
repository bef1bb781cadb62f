import { expect, test } from 'vitest';
import { fittingChips } from './chips-fit';

test.each([
  ['all without a mark', 98, 3],
  ['all but one, whose place the mark takes', 97, 2],
  ['one less where the mark has no room', 89, 1],
  ['none on a line shorter than the first', 29, 0],
])('%s', (_, line, count) => {
  expect(fittingChips({ chips: [30, 30, 30], line, mark: 22, gap: 4 })).toBe(count);
});
