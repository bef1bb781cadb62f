/*
 * Checks that a drawing sheet which is reused through many changes shows the same as a new one
 * that gets the final lines at once. One test adds strokes point by point, with undo, resizes and
 * a cleared canvas in between, and compares pixels at intervals. The other checks the size of the
 * canvas for a single short line.
 */
import { strokeCoordinate } from '@velmora/core/media-editor/image-editor/drawing';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLine } from '@velmora/core/media-editor/image-editor/layer';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { expect, test } from 'vitest';
import { createDrawingSheet } from './drawing-sheet';

type DrawingSheet = ReturnType<typeof createDrawingSheet>;

/**
 * Copies the picture to its place on a white canvas of the full size, so that sheets whose own
 * canvases cover different areas can be compared. Without a picture it stays white.
 */
function pixelsOf(sheet: DrawingSheet, lines: readonly DrawingLine[], size: Size): ImageData {
  const canvas = Object.assign(document.createElement('canvas'), size);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#ffffff';
  pen.fillRect(0, 0, size.width, size.height);
  const picture = sheet.pictureOf(lines, size);
  if (picture) {
    const { canvas, source, x, y, width, height } = picture;
    pen.drawImage(canvas, source.x, source.y, source.width, source.height, x, y, width, height);
  }
  return pen.getImageData(0, 0, size.width, size.height);
}

test('a drawing that is built point by point equals one that is drawn at once', () => {
  const next = seededNumbers(7);
  const sheet = createDrawingSheet();
  let size = { width: 700, height: 600 };
  let lines: readonly DrawingLine[] = [];
  const expectSame = (step: string) => {
    const [now, fresh] = [pixelsOf(sheet, lines, size), pixelsOf(createDrawingSheet(), lines, size)];
    // Counts single channel values, not pixels: a difference of 64 still passes, 65 does not.
    const differentCount = now.data.filter((value, at) => Math.abs(value - fresh.data[at]!) > 64).length;
    // The soft edge of a line differs slightly if only a part of the line is drawn.
    expect(differentCount, `${step}: different values`).toBe(0);
  };
  for (let stroke = 0; stroke < 24; stroke += 1) {
    const isEraser = stroke % 5 === 4;
    // The first colour is half transparent, so a part that is drawn twice by mistake would show as
    // darker.
    const colour = stroke % 3 === 0 ? '#2266cc80' : '#cc2222';
    let [x, y, way] = [next(500), next(400), next(6)];
    lines = [...lines, { points: [x, y], width: 4 + next(50), colour, isEraser }];
    for (let point = 0; point < 25; point += 1) {
      // Points 1, 4, 7 and so on are skipped, so the next call has to add two points at once.
      if (point % 3 !== 1) sheet.pictureOf(lines, size);
      way += (next(100) - 50) / 100;
      x += Math.cos(way) * 12;
      y += Math.sin(way) * 12;
      const last = lines.at(-1)!;
      // The sheet compares new lines with those it painted last, so a change needs new arrays
      // instead of a push.
      lines = lines.with(-1, { ...last, points: [...last.points, x, y] });
    }
    if (stroke % 6 === 5) expectSame(`stroke ${stroke}`);
    // Undo creates all lines as new objects.
    if (stroke % 8 === 7) lines = lines.slice(0, -2).map((line) => ({ ...line }));
    if (stroke === 12) size = { width: 500, height: 650 };
    if (stroke === 17) size = { width: 900, height: 650 };
  }
  expectSame('the end');

  // The canvas is resized by its handles. Those at the left and the top change the coordinates of all points.
  for (const [left, top, right, bottom] of [
    [40, 0, 0, 0],
    [-200, 0, 0, 0],
    [150, -90, 0, 0],
    [0, 70, -300, 60],
    [0, 0, 250, -200],
    [0.5, 0, 0, 0],
    [60, 230, 30, 20],
  ] as const) {
    size = { width: size.width + left + right, height: size.height + top + bottom };
    const way = [left, top] as const;
    // Even indexes are x and odd ones y. The step of 0.5 is no whole pixel, so there the sheet
    // must start over instead of moving its picture.
    lines = lines.map((line) => ({
      ...line,
      points: line.points.map((value, at) => strokeCoordinate(value + way[at % 2]!)),
    }));
    expectSame(`a resize by ${[left, top, right, bottom].join(', ')}`);
  }

  const { canvas } = sheet.pictureOf(lines, size)!;
  canvas.getContext('2d')!.clearRect(0, 0, canvas.width, canvas.height);
  // Lines and size are unchanged, so without this event the sheet would return its emptied canvas.
  canvas.dispatchEvent(new Event('contextrestored'));
  expectSame('after a reset of the graphics card');

  lines = [];
  expect(sheet.pictureOf(lines, size)).toBeNull();
});

test('a design may contain hundreds of drawings, each of which takes only the room of its lines', () => {
  const line = { points: [500, 500, 560, 540], width: 8, colour: '#cc2222', isEraser: false };
  const { canvas } = createDrawingSheet().pictureOf([line], { width: 2000, height: 1500 })!;
  // The points span 60 by 40, and 5 pixels on each side make 70 by 50. A first picture isn't
  // extended to the growth step.
  expect([canvas.width, canvas.height]).toEqual([70, 50]);
});
