import { OUTSIDE_PICTURE, useDrawnPicture } from '@velmora/app-shared/conversation/text/use-drawn-picture';
import type { PictureSource } from '@velmora/core/board/preview/preview-blocks';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import { drawnMediaSrc } from '@velmora/editor/paste-media/media-addresses';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useMemo } from 'react';

/** Returns the addresses of a body's pictures that are on the site. A card contacts no other host. */
export function usePictureSource(body: BodyDoc | null): PictureSource {
  const sitePages = useSitePages();
  const drawn = useDrawnPicture();
  return useMemo(
    () => (kept) => {
      const src = drawnMediaSrc(kept, (path) => sitePages.address(path));
      if (!isWebAddress(src) || drawn(src) === OUTSIDE_PICTURE) return null;
      return { src, ...(body && pictureSizes.get(body)?.get(src)) };
    },
    [sitePages, drawn, body],
  );
}

/**
 * The sizes of the pictures of each body, by their addresses. A card that returns into view has its old height while
 * its pictures load again, so that the next cards don't move.
 */
const pictureSizes = new WeakMap<BodyDoc, Map<string, { width: number; height: number }>>();

export function keepPictureSize(body: BodyDoc | null, picture: EventTarget): void {
  if (!body || !(picture instanceof HTMLImageElement)) return;
  const sizes = pictureSizes.get(body) ?? new Map<string, { width: number; height: number }>();
  pictureSizes.set(body, sizes);
  sizes.set(picture.getAttribute('src')!, { width: picture.naturalWidth, height: picture.naturalHeight });
}
