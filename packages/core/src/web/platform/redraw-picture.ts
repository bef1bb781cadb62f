/*
 * Loads the picture, creates a canvas of the requested size and draws the picture on it. It
 * rejects if the picture cannot be loaded.
 */
import { needsWhiteBackground } from '../../media-editor/media-file-kinds';
import type { PictureDownloadOptions } from '../../platform/platform-interfaces';
import { canvasOf } from './canvas-of';
import { drawCovering } from './draw-covering';
import { loadPicture } from './load-picture';

/** Draws a picture with the size and the format for a download. It is compressed afterwards. */
export async function redrawPicture(
  picture: Blob,
  { width, height, keepAspectRatio = true, format = 'png' }: PictureDownloadOptions,
): Promise<HTMLCanvasElement> {
  const image = await loadPicture(picture);
  // Each side falls back to that of the picture by itself, also when it is 0, which a default
  // value would let through.
  const target = { width: width || image.naturalWidth, height: height || image.naturalHeight };
  const { canvas, pen } = canvasOf(target.width, target.height);
  // The white has to be painted before the picture, which it would otherwise cover.
  if (needsWhiteBackground(format)) {
    pen.fillStyle = '#ffffff';
    pen.fillRect(0, 0, target.width, target.height);
  }
  pen.imageSmoothingEnabled = true;
  pen.imageSmoothingQuality = 'high';

  if (keepAspectRatio) pen.drawImage(image, 0, 0, target.width, target.height);
  else drawCovering(pen, image, target);
  return canvas;
}
