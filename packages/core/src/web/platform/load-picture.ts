import type { LoadableAddress } from '../../media-file/media-file-reader';
import { dataUrlOf } from './data-url-of';

/** Rejects if the browser cannot show the file. */
export async function loadPicture(picture: Blob): Promise<HTMLImageElement> {
  const { url, release } = await drawableAddressOf(picture);
  return loadPictureFrom(url).finally(release);
}

/**
 * An address for drawing a picture on a canvas that is read afterwards. An SVG needs a data URL: some contain HTML, and
 * from any other address they would make the canvas unreadable.
 */
export async function drawableAddressOf(picture: Blob): Promise<LoadableAddress> {
  if (picture.type.startsWith('image/svg+xml')) return { url: await dataUrlOf(picture), release() {} };
  const url = URL.createObjectURL(picture);
  return { url, release: () => URL.revokeObjectURL(url) };
}

/** Loads a picture in a way that allows reading the canvas on which it is drawn. */
export function loadPictureFrom(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Failed to load image'));
    image.src = address;
  });
}
