import type { FilledPart } from '@velmora/core/media-editor/image-editor/filled-part';
import { pngOfCanvas } from '../stage/png-of-canvas';
import { readableCanvas } from './mask-paint';

/** The loaded picture of a layer, and its visible part. */
export interface CutPicture {
  image: HTMLImageElement;
  part: FilledPart;
}

/** Returns only the visible part, in the picture's own resolution, as base64 text without a prefix. */
export function cutPictureOf({ image, part }: CutPicture): Promise<string> {
  const { canvas, pen } = readableCanvas(part);
  const { x, y, width, height } = part.pictureBox;
  pen.drawImage(image, x, y, width, height);
  return base64Of(canvas);
}

export async function base64Of(canvas: HTMLCanvasElement): Promise<string> {
  const address = await pngOfCanvas(canvas);
  return address.slice(address.indexOf(',') + 1);
}
