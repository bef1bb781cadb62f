import type Konva from 'konva';

/** Much of a large photo would be skipped where it is drawn small, and its edges would be jagged. */
export function drawSmoothly(context: Konva.Context, shape: Konva.Shape): void {
  const image = (shape as Konva.Image).image();
  if (!image) return;
  context._context.imageSmoothingQuality = 'medium';
  context.drawImage(image, 0, 0, shape.width(), shape.height());
}
