/*
 * Checks where a box of 200 × 100 goes beside a reference of 40 × 20. The expected numbers contain
 * the gap of 4 to the reference and the margin of 8 to the edges of `room`.
 */
import { expect, test } from 'vitest';
import { placeBeside, type FloatingPlacement } from './place-floating';

const room = { left: 0, top: 32, right: 1000, bottom: 800 };
const box = { width: 200, height: 100 };
const at = (left: number, top: number) => ({ left, top, right: left + 40, bottom: top + 20 });

// In the fourth row, the box would begin at 130 - 4 - 100 = 26, above the limit of 32 + 8 = 40, so
// it goes below, to 150 + 4 = 154.
test.each<[string, FloatingPlacement, ReturnType<typeof at>, { x: number; y: number }]>([
  ['to the left, tops aligned', 'left-start', at(500, 300), { x: 296, y: 300 }],
  ['to the right, where the left has no room', 'left-start', at(100, 300), { x: 144, y: 300 }],
  ['above, left edges aligned', 'top-start', at(500, 300), { x: 500, y: 196 }],
  ['below, where the title bar is in the way', 'top-start', at(500, 130), { x: 500, y: 154 }],
  ['inside the window at its far corner', 'top-start', at(950, 790), { x: 792, y: 686 }],
  ['inside the window beside a low reference', 'right-start', at(500, 790), { x: 544, y: 692 }],
])('a box is placed %s', (_, placement, reference, place) => {
  expect(placeBeside(reference, box, placement, room)).toEqual(place);
});

test('of a box that is larger than the window, the beginning is visible', () => {
  // No side has room for it, so the position is limited to the margins: 0 + 8 and 32 + 8.
  const large = { width: 2000, height: 2000 };
  expect(placeBeside(at(500, 300), large, 'left-start', room)).toEqual({ x: 8, y: 40 });
});
