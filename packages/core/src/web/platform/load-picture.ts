import type { LoadableAddress } from '../../media-file/media-file-reader';
import { dataAddressOf } from './data-address-of';

/** Rejects when the browser cannot draw the file. */
export async function loadPicture(picture: Blob): Promise<HTMLImageElement> {
  const { url, release } = await drawableAddressOf(picture);
  return loadPictureFrom(url).finally(release);
}

/**
 * An address whose picture leaves a canvas readable. Drawing programs put HTML into their SVGs, and of such a one the
 * browser trusts only a data address.
 */
export async function drawableAddressOf(picture: Blob): Promise<LoadableAddress> {
  if (picture.type.startsWith('image/svg+xml')) return { url: await dataAddressOf(picture), release() {} };
  const url = URL.createObjectURL(picture);
  return { url, release: () => URL.revokeObjectURL(url) };
}

/** A canvas that draws the picture can be read back. */
export function loadPictureFrom(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Failed to load image'));
    image.src = address;
  });
}
