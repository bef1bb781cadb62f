/*
 * Checks that layers survive the way from storage to the editor and back. Most tests pass data
 * through `editorDataShape`, `layersOfStored` or `storageToLayer`, and then `layerToStorage`.
 * Values that can be calculated again must be absent from the stored form, while data that cannot
 * be read must come out unchanged.
 */
import { drawingLayer, pictureLayer, textLayer } from '@velmora/test-kit/media-editor/image-layers';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import type { StoredLayer } from './layer';
import { editorDataShape, layersOfStored, layerToStorage, storageToLayer } from './stored-layer';

const CANVAS = { width: 500, height: 300 };

/** The layers after they were saved, loaded and saved again. */
const savedAgain = (sent: unknown) => {
  // The JSON round trips drop undefined fields, as real storage would, so that `toEqual` compares
  // plain data.
  const data = v.parse(editorDataShape, JSON.parse(JSON.stringify(sent)));
  return JSON.parse(JSON.stringify(layersOfStored(data, data.canvas).map(layerToStorage)));
};

test('each type of layer is loaded as it was saved, without calculated values', () => {
  const picture = pictureLayer({ cropRect: { x: 1, y: 2, width: 3, height: 4 }, borderStyle: 'dotted' });
  expect(storageToLayer(layerToStorage(picture), CANVAS)).toEqual(picture);

  // A default size that differs from the usual one is stored as `scaledDefaultSize` and turned
  // back on loading.
  for (const text of [textLayer(), textLayer({ defaultFontSize: 12 })]) {
    expect(layerToStorage(text)).not.toHaveProperty('defaultFontSize');
    expect(storageToLayer(layerToStorage(text), CANVAS)).toEqual(text);
  }

  const drawing = drawingLayer([20, 30, 600, 30], { contentBounds: { x: 0, y: 0, width: 1, height: 1 } });
  expect(layerToStorage(drawing)).not.toHaveProperty('contentBounds');
  // The 1 × 1 bounds are not kept but calculated again: the line reaches 5 beyond its points, from
  // 15 to 605, and is cut off at the canvas width of 500, which leaves 485.
  expect(storageToLayer(layerToStorage(drawing), CANVAS)).toMatchObject({
    contentBounds: { x: 15, y: 25, width: 485, height: 10 },
  });
});

test('a save keeps data that this build does not know', () => {
  const layers = [
    { id: 'a', type: 'SHAPE', corners: [1, 2], x: 'left', isLocked: true },
    { ...pictureLayer({ id: 'b' }), width: 'wide' },
    { ...pictureLayer({ id: 'c' }), borderStyle: 'wavy', glow: { size: 4 } },
    {
      ...layerToStorage(textLayer({ id: 'd', content: '<p><mark onclick="go()">茶</mark></p>' })),
      path: [1],
    },
    { ...layerToStorage(drawingLayer([1, 2], { id: 'e' })), lines: [{ points: ['a'] }] },
  ];
  // The unreadable `x: 'left'` is read as 0, but a save compares against the same reading, sees no
  // change and keeps the stored value.
  expect(savedAgain({ canvas: CANVAS, layers })).toEqual(layers);

  const read = layersOfStored(v.parse(editorDataShape, { canvas: CANVAS, layers }), CANVAS);
  expect(read.map(({ type }) => type)).toEqual(['UNKNOWN', 'UNKNOWN', 'IMAGE', 'TEXT', 'UNKNOWN']);
  expect(read[3]).toMatchObject({ content: '<p>茶</p>' });
  // Changes of an unknown layer are saved, and an edited text replaces the stored one.
  expect(layerToStorage({ ...read[0]!, isLocked: false } as (typeof read)[0])).toEqual({
    ...layers[0],
    isLocked: false,
  });
  // The new content no longer equals `stored.shown`, so the stored HTML is not put back.
  expect(layerToStorage({ ...read[3]!, content: '<p>咖啡</p>' } as (typeof read)[0])).toMatchObject({
    content: '<p>咖啡</p>',
  });
});

test('sizes and numbers from outside are limited', () => {
  const open = (sent: unknown) => v.safeParse(editorDataShape, sent);
  // Too large a width is clamped, but a height below 1 is invalid and falls back to the side of a
  // new canvas.
  expect(open({ canvas: { width: 1e12, height: -5 }, layers: [] }).output).toEqual({
    canvas: { width: 100_000, height: 500 },
    layers: [],
  });
  expect(open({ canvas: null, layers: [] }).success).toBe(true);
  // One layer above the limit of 2000 rejects the whole design, whereas a single bad layer only
  // becomes unknown.
  expect(open({ canvas: CANVAS, layers: Array(2001).fill(pictureLayer()) }).success).toBe(false);
  expect(storageToLayer(pictureLayer({ width: 1e12 }), CANVAS).type).toBe('UNKNOWN');
  expect(storageToLayer(textLayer({ content: 'a'.repeat(300_000) }), CANVAS).type).toBe('UNKNOWN');
  expect(storageToLayer({} as StoredLayer, CANVAS)).toMatchObject({ type: 'UNKNOWN', x: 0, scale: 1 });
});

test('if two layers have the same id, one gets a new id', () => {
  const data = { canvas: CANVAS, layers: [pictureLayer(), pictureLayer(), { type: 'IMAGE' }] };
  const ids = layersOfStored(v.parse(editorDataShape, data), CANVAS).map(({ id }) => id);
  // The second picture is renamed because its id is taken, and the third layer gets an id while
  // the data is parsed. The first one keeps its own.
  expect(new Set(ids).size).toBe(3);
  expect(ids[0]).toBe('picture');
});
