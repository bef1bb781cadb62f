/*
 * Checks layOutCards in both modes: packed places are replayed against a separate record of where
 * each column ends, and runs of lines are compared with pixel sums.
 */
import { expect, test } from 'vitest';
import { layOutCards, RUN_LENGTH } from './card-runs';

test('a packed card is placed in the column that ends first, and no cards overlap', () => {
  // Mixed heights from 60 to 439 pixels, the same in each test run: 60, 157, 254, 351, 68 and so
  // on.
  const heights = Array.from({ length: 300 }, (_, at) => 60 + ((at * 97) % 380));
  for (const columnCount of [1, 2, 3, 4]) {
    const { places, runs } = layOutCards(heights, { columnCount, isPacked: true, lineGap: 0 });
    const ends = Array.from({ length: columnCount }, () => 0);
    for (const [at, { column, row, span }] of places!.entries()) {
      expect(row).toBe(Math.min(...ends));
      expect(row).toBe(ends[column]);
      expect(span * 4).toBeGreaterThanOrEqual(heights[at]! + 16);
      ends[column] = row + span;
    }
    // The gap below the lowest card does not count towards the list's height.
    expect(Math.max(...runs.map(({ bottom }) => bottom))).toBe(Math.max(...ends) * 4 - 16);
  }
});

test('cards in lines start below the tallest card of the previous line', () => {
  const heights = Array.from({ length: RUN_LENGTH + 3 }, (_, at) => (at === 1 ? 256 : 128));
  const { places, runs } = layOutCards(heights, { columnCount: 4, isPacked: false, lineGap: 16 });
  expect(places).toBeNull();
  // The first line is 256 high and the other five of the run 128, so the second run starts at 272
  // + 720 = 992.
  const secondRun = 256 + 16 + 5 * (128 + 16);
  expect(runs.map(({ start, end, top, bottom }) => [start, end, top, bottom])).toEqual([
    [0, RUN_LENGTH, 0, secondRun - 16],
    [RUN_LENGTH, RUN_LENGTH + 3, secondRun, secondRun + 128],
  ]);
});
