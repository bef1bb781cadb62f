import type { Size } from '../../media-editor/image-editor/geometry';

/**
 * Covers a whole canvas with the middle of a picture. What does not fit is drawn outside the canvas. Cutting out the
 * middle would be simpler, but Chromium cuts out another part if the picture is an SVG without a size.
 */
export function drawCovering(pen: CanvasRenderingContext2D, image: HTMLImageElement, area: Size): void {
  const scale = Math.max(area.width / image.naturalWidth, area.height / image.naturalHeight);
  const width = image.naturalWidth * scale;
  const height = image.naturalHeight * scale;
  pen.drawImage(image, (area.width - width) / 2, (area.height - height) / 2, width, height);
}
