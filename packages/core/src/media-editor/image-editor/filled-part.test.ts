import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { filledPartOf } from './filled-part';

const cut = {
  originalWidth: 300,
  originalHeight: 200,
  cropRect: { x: 150.5, y: 0, width: 149.5, height: 100 },
};

test.each([
  [
    'a cut photo, which has no pixel beyond its edge',
    pictureLayer({ ...cut, src: '/a.png' }),
    { width: 300, height: 200 },
    { width: 149, height: 100, pictureBox: { x: -151, y: 0, width: 300, height: 200 } },
  ],
  [
    'an SVG, which keeps its shape within its layer, has a pixel for each one of the canvas',
    pictureLayer({ src: '/a.svg', width: 500, height: 500, scale: 2 }),
    { width: 300, height: 150 },
    { width: 1000, height: 1000, pictureBox: { x: 0, y: 250, width: 1000, height: 500 } },
  ],
  [
    'a cut SVG on a huge layer',
    pictureLayer({
      src: '/a.svg',
      originalWidth: 8192,
      originalHeight: 8192,
      cropRect: { x: 4096, y: 0, width: 4096, height: 8192 },
    }),
    { width: 150, height: 150 },
    { width: 2048, height: 4096, pictureBox: { x: -2048, y: 0, width: 4096, height: 4096 } },
  ],
])('%s', (_, layer, own, part) => {
  expect(filledPartOf(layer, own)).toEqual(part);
});
