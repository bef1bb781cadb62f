import type { Size } from '../../media-editor/image-editor/geometry';
import { loadPicture } from '../platform/load-picture';

/**
 * A picture's own size in pixels. It is 0 by 0 for an SVG that names none: the browser would make one up for it.
 * Rejects when the browser cannot draw the picture.
 */
export async function ownPictureSize(picture: Blob): Promise<Size> {
  const { naturalWidth: width, naturalHeight: height } = await loadPicture(picture);
  const isSvg = picture.type.startsWith('image/svg+xml');
  return isSvg && !namesItsSize(await picture.text()) ? { width: 0, height: 0 } : { width, height };
}

/** With one of the two sides, the browser works out the other. */
function namesItsSize(svg: string): boolean {
  const root = new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement;
  return ['width', 'height'].some((side) =>
    /^\s*\+?[\d.]+(e\d+)?\s*[a-z]*\s*$/i.test(root.getAttribute(side) ?? ''),
  );
}
