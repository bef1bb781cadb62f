import { usePictureAddresses } from '@velmora/app-shared/conversation/text/use-picture-addresses';
import type { PictureSource } from '@velmora/core/board/preview/preview-blocks';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { isSitePicture } from '@velmora/core/media-file/site-picture';
import { drawnMediaSrc } from '@velmora/editor/paste-media/media-addresses';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useMemo } from 'react';

/** Returns the addresses of a body's pictures that are on the site. A card contacts no other host. */
export function usePictureSource(body: BodyDoc | null): PictureSource {
  const sitePages = useSitePages();
  const pictureAddresses = usePictureAddresses();
  return useMemo(() => {
    const siteAddresses = [sitePages.address('/'), `${sitePages.origin()}/`, ...(pictureAddresses ?? [])];
    return (kept) => {
      const src = drawnMediaSrc(kept, (path) => sitePages.address(path));
      if (!isSitePicture(src, siteAddresses)) return null;
      return { src, ...(body && pictureSizes.get(body)?.get(src)) };
    };
  }, [sitePages, pictureAddresses, body]);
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
