import { needsWhiteBackground } from '../../media-editor/media-file-kinds';
import type { PictureDownloadOptions } from '../../platform/platform-interfaces';
import { canvasOf } from './canvas-of';
import { loadPicture } from './load-picture';

/** Draws a picture with the size and the format for a download. It is compressed afterwards. */
export async function redrawPicture(
  picture: Blob,
  { width, height, keepAspectRatio = true, format = 'png' }: PictureDownloadOptions,
): Promise<HTMLCanvasElement> {
  const image = await loadPicture(picture);
  const target = { width: width || image.naturalWidth, height: height || image.naturalHeight };
  const { canvas, pen } = canvasOf(target.width, target.height);
  if (needsWhiteBackground(format)) {
    pen.fillStyle = '#ffffff';
    pen.fillRect(0, 0, target.width, target.height);
  }
  pen.imageSmoothingEnabled = true;
  pen.imageSmoothingQuality = 'high';

  const drawn = keepAspectRatio ? wholeOf(image) : middleOf(image, target.width / target.height);
  pen.drawImage(image, drawn.x, drawn.y, drawn.width, drawn.height, 0, 0, target.width, target.height);
  return canvas;
}

function wholeOf({ naturalWidth: width, naturalHeight: height }: HTMLImageElement) {
  return { x: 0, y: 0, width, height };
}

/** The largest area with the given proportions in the centre of the picture. */
function middleOf({ naturalWidth, naturalHeight }: HTMLImageElement, shape: number) {
  const width = Math.min(naturalWidth, naturalHeight * shape);
  const height = Math.min(naturalHeight, naturalWidth / shape);
  return { x: (naturalWidth - width) / 2, y: (naturalHeight - height) / 2, width, height };
}
