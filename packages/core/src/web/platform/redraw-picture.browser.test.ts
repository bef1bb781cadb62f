/*
 * Redraws an SVG that has only a `viewBox`, red on the left and blue on the right, and samples
 * pixels on both sides of the middle and in the last corner. A picture cut at the wrong place
 * would move the border between the colours.
 */
import { expect, test } from 'vitest';
import { redrawPicture } from './redraw-picture';

const RED = [255, 0, 0, 255];
const BLUE = [0, 0, 255, 255];

test.each([
  { size: { width: 80, height: 60 }, keepAspectRatio: true },
  { size: { width: 800, height: 600 }, keepAspectRatio: true },
  { size: { width: 600, height: 600 }, keepAspectRatio: false },
])('an SVG that states no size is drawn whole at $size', async ({ size, keepAspectRatio }) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300">
    <rect width="200" height="300" fill="red"/><rect x="200" width="200" height="300" fill="blue"/></svg>`;
  const picture = new Blob([svg], { type: 'image/svg+xml' });
  const canvas = await redrawPicture(picture, { ...size, keepAspectRatio });
  const colourAt = (x: number, y: number) => [...canvas.getContext('2d')!.getImageData(x, y, 1, 1).data];
  // At 600 × 600 the picture is drawn 800 wide and loses 100 on each side, so the border stays at
  // 300, between the samples at 270 and 330.
  expect(colourAt(size.width * 0.45, 1)).toEqual(RED);
  expect(colourAt(size.width * 0.55, size.height - 1)).toEqual(BLUE);
  expect(colourAt(size.width - 1, size.height - 1)).toEqual(BLUE);
});
