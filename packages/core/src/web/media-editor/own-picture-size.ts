import type { Size } from '../../media-editor/image-editor/geometry';
import { loadPicture } from '../platform/load-picture';

/**
 * The size of a picture in pixels. It is 0 × 0 for an SVG without a size, for which the browser would assume one.
 * Rejects if the browser cannot show the picture.
 */
export async function ownPictureSize(picture: Blob): Promise<Size> {
  const { naturalWidth: width, naturalHeight: height } = await loadPicture(picture);
  const isSvg = picture.type.startsWith('image/svg+xml');
  return isSvg && !namesItsSize(await picture.text()) ? { width: 0, height: 0 } : { width, height };
}

/** One side is enough, because the browser calculates the other one. */
function namesItsSize(svg: string): boolean {
  const root = new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement;
  return ['width', 'height'].some((side) =>
    /^\s*\+?[\d.]+(e\d+)?\s*[a-z]*\s*$/i.test(root.getAttribute(side) ?? ''),
  );
}
