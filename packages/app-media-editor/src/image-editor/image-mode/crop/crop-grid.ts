import type { Box, Point } from '@velmora/core/media-editor/image-editor/geometry';

/** The width of the crop box's outline, which is drawn inside the box. */
export const BOX_LINE = 2;

/** Returns the crop box rounded to whole pixels, so that its lines stay sharp while it is dragged. */
export function cropDrawnBox({ x, y, width, height }: Box): Box {
  const left = Math.round(x);
  const top = Math.round(y);
  return { x: left, y: top, width: Math.round(x + width) - left, height: Math.round(y + height) - top };
}

export interface GridLine {
  from: Point;
  to: Point;
}

/**
 * Returns two horizontal and two vertical lines, which divide the inside of the drawn crop box into thirds. A tiny crop
 * box has none.
 */
export function cropGridLines(drawn: Box): GridLine[] {
  const left = drawn.x + BOX_LINE;
  const top = drawn.y + BOX_LINE;
  const width = drawn.width - 2 * BOX_LINE;
  const height = drawn.height - 2 * BOX_LINE;
  if (width <= 0 || height <= 0) return [];
  return [
    ...gridLineMiddles(top, height).map((y) => ({ from: { x: left, y }, to: { x: left + width, y } })),
    ...gridLineMiddles(left, width).map((x) => ({ from: { x, y: top }, to: { x, y: top + height } })),
  ];
}

/** Each line is in the middle of a pixel, so that with a width of 1 it covers exactly that pixel. */
function gridLineMiddles(start: number, length: number): number[] {
  return [1, 2].map((third) => Math.floor(start + (length * third) / 3) + 0.5);
}
