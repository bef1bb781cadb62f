/*
 * Checks how the pixel area for a smart fill and the whole picture's box follow from a layer and
 * its loaded size.
 */
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { filledPartOf } from './filled-part';

/**
 * The left edge 150.5 rounds to 151 and the width 149.5 to 150, one more than the 300 pixels hold,
 * so 149 remain.
 */
const cut = {
  originalWidth: 300,
  originalHeight: 200,
  cropRect: { x: 150.5, y: 0, width: 149.5, height: 100 },
};

// In the last row 4096 / 8192 halves the drawing, so the crop's left edge moves from 4096 to 2048.
test.each([
  [
    'a cropped photo, whose rounded part must not be wider than the photo',
    pictureLayer({ ...cut, src: '/a.png' }),
    { width: 300, height: 200 },
    { width: 149, height: 100, pictureBox: { x: -151, y: 0, width: 300, height: 200 } },
  ],
  [
    'an SVG, which keeps its proportions and gets one pixel for each unit of the canvas',
    pictureLayer({ src: '/a.svg', width: 500, height: 500, scale: 2 }),
    { width: 300, height: 150 },
    { width: 1000, height: 1000, pictureBox: { x: 0, y: 250, width: 1000, height: 500 } },
  ],
  [
    'a cropped SVG on a huge layer, which is drawn with at most 4096 pixels on a side',
    pictureLayer({
      src: '/a.svg',
      originalWidth: 8192,
      originalHeight: 8192,
      cropRect: { x: 4096, y: 0, width: 4096, height: 8192 },
    }),
    { width: 150, height: 150 },
    { width: 2048, height: 4096, pictureBox: { x: -2048, y: 0, width: 4096, height: 4096 } },
  ],
])('the part for a smart fill of %s', (_, layer, own, part) => {
  expect(filledPartOf(layer, own)).toEqual(part);
});
