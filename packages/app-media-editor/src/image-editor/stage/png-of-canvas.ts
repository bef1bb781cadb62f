import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import { dataUrlOf } from '@velmora/core/web/platform/data-url-of';

/** Returns the content of a canvas as a data URL. Rejects with `CanvasTooLarge` if the browser cannot encode it. */
export async function pngOfCanvas(canvas: HTMLCanvasElement): Promise<string> {
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!png) throw new CanvasTooLarge();
  return dataUrlOf(png);
}
