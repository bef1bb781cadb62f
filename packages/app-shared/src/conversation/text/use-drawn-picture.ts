import { isSitePicture } from '@velmora/core/media-file/site-picture';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import { drawnMediaSrc } from '@velmora/editor/paste-media/media-addresses';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { useContext, useMemo } from 'react';
import { usePictureAddresses } from './use-picture-addresses';

/** Shown in place of a picture from another host, which would learn who looks at it and when. */
export const OUTSIDE_PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><rect width="400" height="300" fill="#8883"/><text x="200" y="158" font-size="20" font-family="sans-serif" text-anchor="middle" fill="#888">其他網站的圖片，沒有載入</text></svg>',
)}`;

/**
 * For pictures whose address may have been written by anybody. Returns the address if the picture is on the site or
 * needs no request, and otherwise `OUTSIDE_PICTURE`. If the site has not said where its pictures are, they may be on
 * any host, so all are drawn.
 */
export function useDrawnPicture(): (address: string) => string {
  const { sitePages } = useContext(PlatformContext);
  const pictureAddresses = usePictureAddresses();
  return useMemo(() => {
    const own = [`${location.origin}/`, ...(pictureAddresses ?? [])];
    if (sitePages) own.push(sitePages.address('/'), `${sitePages.origin()}/`);
    const isDrawn = (address: string) => {
      const whole = URL.parse(address, location.href)?.href ?? '';
      return !isWebAddress(whole) || isSitePicture(whole, own);
    };
    return (address) => {
      if (isDrawn(address)) return address;
      // One of the site's own files may have been stored with another host name of the site.
      const onSite = sitePages ? drawnMediaSrc(address, (path) => sitePages.address(path)) : address;
      return isDrawn(onSite) || !pictureAddresses?.length ? onSite : OUTSIDE_PICTURE;
    };
  }, [sitePages, pictureAddresses]);
}
