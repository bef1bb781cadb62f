import type Konva from 'konva';

/** Without this, a large photo that is shown small would have jagged edges. */
export function drawSmoothly(context: Konva.Context, shape: Konva.Shape): void {
  const image = (shape as Konva.Image).image();
  if (!image) return;
  context._context.imageSmoothingQuality = 'medium';
  context.drawImage(image, 0, 0, shape.width(), shape.height());
}
