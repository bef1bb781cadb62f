/*
 * Checks the rounding of the crop box and the places of its grid lines with fixed numbers.
 */
import { expect, test } from 'vitest';
import { cropDrawnBox, cropGridLines } from './crop-grid';

test('each grid line covers exactly one row or column of pixels, even if the crop box lies between pixels', () => {
  // The right edge is rounded, not the width: 10.4 + 94.2 = 104.6 becomes 105, and 105 - 10 gives
  // 95.
  const drawn = cropDrawnBox({ x: 10.4, y: 19.6, width: 94.2, height: 64.2 });
  expect(drawn).toEqual({ x: 10, y: 20, width: 95, height: 64 });
  const lines = cropGridLines(drawn);
  expect(lines[0]).toEqual({ from: { x: 12, y: 42.5 }, to: { x: 103, y: 42.5 } });
  expect(lines.map(({ from }) => [from.x, from.y])).toEqual([
    [12, 42.5],
    [12, 62.5],
    [42.5, 22],
    [72.5, 22],
  ]);
  // The outline takes 2 on each side, which uses up the width of 4.
  expect(cropGridLines({ x: 10, y: 20, width: 4, height: 90 })).toEqual([]);
});
