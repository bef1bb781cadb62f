/*
 * These tests pin down the number rules of the canvas: typed sizes and zooms, proportions, layer
 * order, drawing bounds, rotated layers and resizing by a handle. The early ones compare plain
 * results. The later ones place a layer with the test kit's helpers, run a conversion or a resize
 * on it, and compare where its points end up. Most start from the same square canvas.
 */
import {
  drawingLayer,
  drawnPoint,
  drawnPoints,
  pictureLayer,
} from '@velmora/test-kit/media-editor/image-layers';
import { describe, expect, test } from 'vitest';
import { canvasResizeStart, canvasResizeStep } from './canvas-resize';
import {
  type AspectRatioMode,
  fittedZoom,
  MAX_CANVAS_SIZE,
  sizeForAspectRatio,
  typedCanvasSize,
  typedZoom,
} from './canvas-size';
import { drawingContentBounds } from './drawing';
import type { Handle, Size } from './geometry';
import type { DrawingLayer } from './layer';
import { layerPointOf, NO_TEXT_BOX } from './layer-box';
import { movedLayers } from './layer-list';

const SQUARE: Size = { width: 500, height: 500 };

// Text below the minimum of 100 gives null, while text above the maximum is lowered to it. The
// other side follows only a fixed ratio: 301 high at 4:3 gives 401.33, rounded to 401. It is
// clamped as well, so 4000 high at 16:9 would need 7111 but gets 5000, and the proportions are
// lost.
test.each<[string, keyof Size, AspectRatioMode, Size | null]>([
  ['99', 'width', 'current', null],
  ['寬', 'width', 'current', null],
  ['100', 'width', 'current', { width: 100, height: 500 }],
  ['250px', 'height', 'free', { width: 500, height: 250 }],
  ['３２０', 'width', 'free', { width: 320, height: 500 }],
  ['99999', 'width', 'current', { width: MAX_CANVAS_SIZE, height: 500 }],
  ['1600', 'width', '16:9', { width: 1600, height: 900 }],
  ['301', 'height', '4:3', { width: 401, height: 301 }],
  ['4000', 'height', '16:9', { width: MAX_CANVAS_SIZE, height: 4000 }],
])('typing "%s" as the %s with the proportions %s', (text, side, mode, size) => {
  expect(typedCanvasSize(text, side, mode, SQUARE)).toEqual(size);
});

test('changing the proportions and back keeps the size, and no side gets too short', () => {
  const wide = { width: 1920, height: 1080 };
  const upright = sizeForAspectRatio(wide, '9:16');
  expect(upright).toEqual({ width: 1080, height: 1920 });
  expect(sizeForAspectRatio(upright, '16:9')).toEqual(wide);
  // The shorter side must stay at least 100, so the longer one is raised to 100 × 16 / 9 = 177.8,
  // rounded to 178.
  expect(sizeForAspectRatio({ width: 100, height: 100 }, '16:9')).toEqual({ width: 178, height: 100 });
  expect(sizeForAspectRatio(wide, 'free')).toBe(wide);
});

test('a zoom is read from typed text, and a picture is fitted into the window without enlarging it', () => {
  // "9" gives null because it may be the start of 90.
  expect(['', '9', '15%', '150', '900'].map(typedZoom)).toEqual([null, null, 15, 150, 200]);
  expect(fittedZoom(1280, 800, 300, 200)).toBe(100);
  expect(fittedZoom(1280, 800, 100_000, 200)).toBe(10);
  // The space left is 796 by 600, so the width decides: 796 / 1600 is rounded down to 49%, which
  // gives 784 by 588.
  const zoom = fittedZoom(1280, 800, 1600, 1200) / 100;
  expect(1600 * zoom).toBeLessThan(1280);
  expect(1200 * zoom).toBeLessThan(800);
});

test('a layer can be moved to the position of another one, and an unknown id changes nothing', () => {
  const layers = ['a', 'b', 'c', 'd'].map((id) => pictureLayer({ id }));
  const order = (from: string, to: string) => movedLayers(layers, from, to).map(({ id }) => id);
  expect([order('a', 'c'), order('d', 'b')]).toEqual([
    ['b', 'c', 'a', 'd'],
    ['a', 'd', 'b', 'c'],
  ]);
  // The same array comes back, not an equal copy.
  expect(movedLayers(layers, 'a', 'x')).toBe(layers);
});

test('the size of a drawing includes the width of the pen, but not the strokes of the eraser', () => {
  const dot = drawingLayer([20, 30]);
  // The pen is 10 wide, so the box reaches 5 beyond the point on each side.
  expect(drawingContentBounds(dot)).toEqual({ x: 15, y: 25, width: 10, height: 10 });
  expect(drawingContentBounds(drawingLayer([-100, -100]), SQUARE)).toBeUndefined();
  const erased = { lines: dot.lines.map((line) => ({ ...line, isEraser: true })) };
  expect(drawingContentBounds(erased)).toBeUndefined();
});

// The bounds of the drawing must match its points: 20 to 200 and 30 to 90, each widened by 5.
test.each([
  pictureLayer({ rotation: 90, scale: 2 }),
  pictureLayer({ rotation: -33, scale: 0.3 }),
  drawingLayer([20, 30, 200, 90], {
    rotation: 30,
    x: 40,
    y: -7,
    contentBounds: { x: 15, y: 25, width: 190, height: 70 },
  }),
])('a point of a rotated layer is converted to where it is drawn (%#)', (layer) => {
  const own = { x: 12, y: 34 };
  const { x, y } = drawnPoint(layer, own, SQUARE);
  const read = layerPointOf(x, y, layer, SQUARE);
  expect(read.x).toBeCloseTo(own.x);
  expect(read.y).toBeCloseTo(own.y);
});

describe('a handle of the canvas', () => {
  const pull = (
    handle: Handle,
    dx: number,
    dy: number,
    { mode = 'current' as AspectRatioMode, layers = [pictureLayer()], snap = null as number | null } = {},
  ) => canvasResizeStep(canvasResizeStart(SQUARE, mode, layers, NO_TEXT_BOX), handle, dx, dy, snap);

  // Dragging is not held to the typed maximum, hence 5500. A side handle ignores movement along
  // its side. At 1:1 the corner pulled by 50 and -100 follows the height, giving 400.
  test.each<[Handle, number, number, AspectRatioMode, Size]>([
    ['e', -1000, 0, 'current', { width: 100, height: 500 }],
    ['e', 5000, 70, 'current', { width: 5500, height: 500 }],
    ['nw', -50, 20, 'current', { width: 550, height: 480 }],
    ['s', 0, 100, '1:1', { width: 600, height: 600 }],
    ['se', 50, -100, '1:1', { width: 400, height: 400 }],
  ])('dragging %s by %i, %i with the proportions %s', (handle, dx, dy, mode, size) => {
    expect(pull(handle, dx, dy, { mode }).size).toEqual(size);
  });

  test('snaps to the sides of layers, which are then at the edge of the canvas', () => {
    // The picture spans 100 to 300. The pulled edge lands at 303, within 6 of its right side.
    const right = pull('e', -197, 0, { snap: 6 });
    expect([right.size.width, right.guidesX]).toEqual([300, [{ position: 300, type: 'layer' }]]);
    // Pulling the left edge moves the origin, so the layer's side and the guide are both at 0
    // afterwards.
    const left = pull('w', 96, 0, { snap: 6 });
    expect([left.size.width, left.layers[0]!.x, left.guidesX]).toEqual([
      400,
      0,
      [{ position: 0, type: 'layer' }],
    ]);
    expect(pull('e', -197, 0)).toMatchObject({ size: { width: 303 }, guidesX: [] });

    // A layer that was dragged at a zoom of 80 has a position with a fraction. It still fills the canvas to its edge.
    const layers = [pictureLayer({ x: 106.25 })];
    // The right side is at 306.25. Rounding up to 307 would leave a gap, so the canvas ends at
    // 306.
    expect(pull('e', -197, 0, { snap: 6, layers }).size.width).toBe(306);
    // Here the cut goes up from 106.25 to 107, leaving 393 and a layer that starts 0.75 outside.
    const cut = pull('w', 104, 0, { snap: 6, layers });
    expect([cut.size.width, cut.layers[0]!.x]).toEqual([393, -0.75]);
  });

  const moved = { x: 100, y: -20 };
  // Cutting off part of a turned drawing changes the centre of its box, around which it is rotated
  // and scaled. Once nothing is left inside, the centre of the canvas takes over. The position
  // must make up for both.
  test.each<[string, Handle, number, number, Partial<DrawingLayer>]>([
    ['moved', 'e', 40, 0, moved],
    ['moved', 'nw', -50, -60, moved],
    ['turned', 'w', -50, 0, { ...moved, rotation: 30, scale: 1.5 }],
    ['turned, half cut off', 'e', -330, 0, { rotation: 40, scale: 2 }],
    ['turned, wholly cut off', 'w', 390, 0, { rotation: 40, scale: 0.5 }],
  ])('does not move a %s drawing on the screen (%s)', (_, handle, dx, dy, changes) => {
    const drawn = drawingLayer([100, 100, 240, 130, 200, 260], changes);
    const drawing = { ...drawn, contentBounds: drawingContentBounds(drawn, SQUARE) };
    const { size, layers } = canvasResizeStep(
      canvasResizeStart(SQUARE, 'current', [drawing], NO_TEXT_BOX),
      handle,
      dx,
      dy,
      null,
    );
    const after = layers[0] as DrawingLayer;
    // Canvas coordinates count from the top left corner, so a pulled left or top side shifts every
    // point by the growth: "nw" by -50, -60 adds 50 and 60.
    const offset = {
      x: handle.includes('w') ? size.width - 500 : 0,
      y: handle.includes('n') ? size.height - 500 : 0,
    };
    const before = drawnPoints(drawing, SQUARE);
    for (const [at, point] of drawnPoints(after, size).entries()) {
      // One decimal place allows for stroke coordinates being rounded to hundredths and then
      // scaled.
      expect(point.x).toBeCloseTo(before[at]!.x + offset.x, 1);
      expect(point.y).toBeCloseTo(before[at]!.y + offset.y, 1);
    }
    // The same box is calculated when the design is opened again.
    expect(after.contentBounds).toEqual(drawingContentBounds(after, size));
  });
});
