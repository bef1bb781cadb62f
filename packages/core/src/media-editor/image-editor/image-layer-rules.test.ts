/*
 * Checks the arithmetic that places, resizes, crops and fills picture layers. The functions return
 * partial changes, which the tests spread over a layer and pass on to further functions, so size,
 * crop and picture source must still agree after each step. Most cases share one cropped layer,
 * which stays unchanged because every result is a new object.
 */
import { pictureLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { cropBoxOnOpen, croppedLayerChange, cropShownSize, movedCropBox, resizedCropBox } from './crop-box';
import { hasSameCanvas } from './edit-file-draft';
import type { Corner } from './geometry';
import type { EditorData } from './layer';
import {
  cutInPicture,
  filledLayerChange,
  newImageLayer,
  pictureBoxIn,
  pictureSourceOf,
  typedLayerSize,
} from './image-layer-rules';

const CANVAS = { width: 500, height: 500 };
/** A picture of 600 × 400 that is cropped to 300 × 200. */
const cutLayer = pictureLayer({
  x: 60,
  y: 40,
  width: 300,
  height: 200,
  originalSrc: '/whole.png',
  originalWidth: 600,
  originalHeight: 400,
  cropRect: { x: 60, y: 40, width: 300, height: 200 },
});

// Position and size are stored unscaled, so the wide picture starts at (500 - 2000) / 2 = -750 and
// its scale of 500 / 2000 = 0.25 shrinks it around its centre.
test.each([
  [
    { width: 2000, height: 1000 },
    { x: -750, y: -250, width: 2000, height: 1000, scale: 0.25 },
  ],
  [
    { width: 200, height: 100 },
    { x: 150, y: 200, width: 200, height: 100, scale: 1 },
  ],
  [
    { width: 0, height: 0 },
    { x: 0, y: 0, width: 500, height: 500, scale: 1 },
  ],
])('a new picture of %o is placed in the centre of the canvas', (size, layer) => {
  expect(newImageLayer('/a.png', size, CANVAS)).toMatchObject(layer);
});

test('an SVG keeps its proportions, and any other picture fills its box', () => {
  const area = { x: 10, y: 20, width: 300, height: 300 };
  const own = { width: 100, height: 50 };
  // The smaller ratio, 300 / 100 = 3, gives a height of 150, and half of the 150 left over moves y
  // from 20 to 95.
  expect(pictureBoxIn(area, '/a.svg?v=1', own)).toEqual({ x: 10, y: 95, width: 300, height: 150 });
  expect([pictureBoxIn(area, '/a.png', own), pictureBoxIn(area, '/a.svg', null)]).toEqual([area, area]);
});

test('typing a new size keeps the centre of the picture and the cropped part', () => {
  expect(typedLayerSize(cutLayer, 'width', '9', true)).toBeNull();
  expect(typedLayerSize(cutLayer, 'width', '寬', false)).toBeNull();
  expect(typedLayerSize(cutLayer, 'width', '150px', true)).toEqual({ scale: 0.5 });

  // Width grows by 150, so x moves back by 75 from 60 to -15. The crop and the original width grow
  // by the same 1.5, which cancels out in picture pixels.
  const wider = { ...cutLayer, ...typedLayerSize(cutLayer, 'width', '450', false) };
  expect(wider).toMatchObject({ width: 450, height: 200, x: -15, y: 40 });
  expect(cutInPicture(wider, 1200, 800)).toEqual(cutInPicture(cutLayer, 1200, 800));
});

test('the cropped part is calculated in pixels of the picture', () => {
  // The loaded file has twice the stored original size, so the crop offset of 60 becomes 120
  // pixels.
  expect(cutInPicture(cutLayer, 1200, 800)).toEqual({ width: 600, height: 400, left: -120, top: -80 });
  expect(cutInPicture(pictureLayer(), 12, 8)).toEqual({ width: 12, height: 8, left: 0, top: 0 });
});

test('a smart fill replaces what the layer shows, and stores the previous picture', () => {
  const filled = { ...cutLayer, ...filledLayerChange(cutLayer, '/filled.png') };
  expect([pictureSourceOf(cutLayer), pictureSourceOf(filled)]).toEqual(['/whole.png', '/filled.png']);
  expect(cutInPicture(filled, 300, 200)).toEqual({ width: 300, height: 200, left: 0, top: 0 });
  const { src, originalSrc, originalWidth, originalHeight, cropRect } = cutLayer;
  expect(filled.preFill).toEqual({ src, originalSrc, originalWidth, originalHeight, cropRect });
  // JSON drops keys whose value is undefined, such as the removed crop, and this must not count as
  // an edit.
  const saved = { canvas: CANVAS, layers: [filled] };
  expect(hasSameCanvas(saved, JSON.parse(JSON.stringify(saved)) as EditorData)).toBe(true);
});

const SHOWN = { width: 300, height: 200 };
const BOX = { x: 100, y: 50, width: 150, height: 100 };

// In the first row the left side stops at 0 instead of -50, while the right side stays at 250.
test.each<[Corner, number, number, typeof BOX]>([
  ['nw', -150, 20, { x: 0, y: 70, width: 250, height: 80 }],
  ['nw', 900, 900, { x: 230, y: 130, width: 20, height: 20 }],
  ['se', 500, -900, { x: 100, y: 50, width: 200, height: 20 }],
  ['ne', 10, -900, { x: 100, y: 0, width: 160, height: 150 }],
])('dragging the corner %s by %i, %i does not move the opposite sides', (corner, dx, dy, box) => {
  expect(resizedCropBox(BOX, corner, dx, dy, SHOWN)).toEqual(box);
});

test('a crop is based on the whole picture, and keeps the centre of the layer', () => {
  expect(cropShownSize({ width: 900, height: 600 }, { width: 450, height: 450 })).toEqual({
    width: 450,
    height: 300,
  });
  expect(movedCropBox(BOX, 900, -900, SHOWN)).toEqual({ ...BOX, x: 150, y: 0 });
  expect(cropBoxOnOpen(cutLayer, SHOWN)).toEqual({ x: 30, y: 20, width: 150, height: 100 });

  // The centre stays at 210, 140, so the uncropped layer starts at 210 - 300 = -90 and 140 - 200 =
  // -60.
  const whole = { ...cutLayer, ...croppedLayerChange(cutLayer, { x: 0, y: 0, ...SHOWN }, SHOWN) };
  expect(whole).toMatchObject({ x: -90, y: -60, width: 600, height: 400, originalSrc: '/whole.png' });
  const again = { ...whole, ...croppedLayerChange(whole, cropBoxOnOpen(cutLayer, SHOWN), SHOWN) };
  expect(again).toEqual(cutLayer);
  expect(croppedLayerChange(cutLayer, BOX, { width: 0, height: 0 })).toBeNull();
});
