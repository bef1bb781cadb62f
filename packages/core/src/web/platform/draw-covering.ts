import type { Size } from '../../media-editor/image-editor/geometry';

/**
 * Covers a whole canvas with the middle of a picture. What does not fit is drawn outside the canvas. The nearer way, to cut
 * a part out of the picture, gives another part in Chromium if the picture is an SVG that states no size.
 */
export function drawCovering(pen: CanvasRenderingContext2D, image: HTMLImageElement, area: Size): void {
  const scale = Math.max(area.width / image.naturalWidth, area.height / image.naturalHeight);
  const width = image.naturalWidth * scale;
  const height = image.naturalHeight * scale;
  pen.drawImage(image, (area.width - width) / 2, (area.height - height) / 2, width, height);
}
