import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLine } from '@velmora/core/media-editor/image-editor/layer';
import type { FillMaskState, MaskStroke } from '@velmora/hooks/media-editor/image-editor/fill-mask-store';
import { createDrawingSheet, type DrawingPicture } from '../stage/layer-kinds/drawing-sheet';

/**
 * Draws the lines of a mask in one colour, on a canvas that contains only what has not been erased. Adding a point is
 * as fast after hundreds of lines as at first.
 */
export function createMaskPaint(colour: string) {
  const sheet = createDrawingSheet();
  const lines = new WeakMap<MaskStroke, DrawingLine>();
  /** An unchanged line is always the same object, so that it is not drawn again. */
  const lineOf = (stroke: MaskStroke): DrawingLine => {
    const known = lines.get(stroke);
    if (known) return known;
    // The first point is stored twice. A line of one point is shown as a dot anyway.
    const points = stroke.points.slice(1).flatMap(({ x, y }) => [x, y]);
    const line = { points, width: stroke.width, colour, isEraser: stroke.isEraser };
    lines.set(stroke, line);
    return line;
  };
  let painted: { strokes: readonly MaskStroke[]; lines: readonly DrawingLine[] } | null = null;

  return {
    /** Null if nothing is marked. */
    pictureOf(strokes: readonly MaskStroke[], size: Size): DrawingPicture | null {
      if (painted?.strokes !== strokes) painted = { strokes, lines: strokes.map(lineOf) };
      return sheet.pictureOf(painted.lines, size);
    },
  };
}

export type PaintedMask = Pick<FillMaskState, 'width' | 'height' | 'strokes'>;

/** Returns a picture that is white where the mask is, and black elsewhere. */
export function maskCanvas({ strokes, width, height }: PaintedMask): HTMLCanvasElement {
  const { canvas, pen } = readableCanvas({ width, height });
  pen.fillRect(0, 0, width, height);
  const paint = createMaskPaint('#ffffff').pictureOf(strokes, { width, height });
  if (paint) pen.drawImage(paint.canvas, paint.x, paint.y, paint.width, paint.height);
  return canvas;
}

/** The number of rows that are read at once. Reading a large mask as a whole would need hundreds of megabytes. */
const ROWS_AT_ONCE = 256;

export function maskHasPaint(canvas: HTMLCanvasElement): boolean {
  const pen = canvas.getContext('2d')!;
  for (let top = 0; top < canvas.height; top += ROWS_AT_ONCE) {
    const { data } = pen.getImageData(0, top, canvas.width, Math.min(ROWS_AT_ONCE, canvas.height - top));
    for (let red = 0; red < data.length; red += 4) if (data[red]! > 127) return true;
  }
  return false;
}

/**
 * Returns a canvas in main memory, whose pixels can be read quickly and survive a reset of the graphics card. Throws
 * `CanvasTooLarge`.
 */
export function readableCanvas({ width, height }: Size) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error('The browser offers no 2D canvas, so no picture can be filled.');
  // If a canvas is too large for the browser, it stays transparent whatever is drawn.
  pen.fillRect(0, 0, 1, 1);
  if (pen.getImageData(0, 0, 1, 1).data[3] === 0) throw new CanvasTooLarge();
  pen.clearRect(0, 0, 1, 1);
  return { canvas, pen };
}
