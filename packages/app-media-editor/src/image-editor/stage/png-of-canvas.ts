import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import { dataAddressOf } from '@velmora/core/web/platform/data-address-of';

/** Returns the content of a canvas as a data URL. Rejects with `CanvasTooLarge`. */
export async function pngOfCanvas(canvas: HTMLCanvasElement): Promise<string> {
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!png) throw new CanvasTooLarge();
  return dataAddressOf(png);
}
