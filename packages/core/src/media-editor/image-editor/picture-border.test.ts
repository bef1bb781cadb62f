/*
 * Checks how border settings become drawn values, including a dotted line's dash pattern and the
 * radius limit.
 */
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { borderDashOf, borderRadiusMax, shownBorderOf } from './picture-border';

test('a border with the style "none" has no width', () => {
  expect(shownBorderOf(pictureLayer({ borderWidth: 4, borderStyle: 'none' })).width).toBe(0);
  expect(shownBorderOf(pictureLayer({ borderWidth: 4, borderStyle: 'dotted' })).width).toBe(4);
  expect(borderDashOf('dotted', 4)).toEqual({ dash: [0, 8], cap: 'round' });
  // Half of the longer side is 150.5, which is rounded down.
  expect(borderRadiusMax(pictureLayer({ width: 301, height: 120 }))).toBe(150);
});
