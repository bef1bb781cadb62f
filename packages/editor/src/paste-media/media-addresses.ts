import { isWebAddress } from '@velmora/core/text/is-web-address';

/** The path of a file in the site's media library, such as /storage/55/photo.png. */
export const OUR_MEDIA_PATH = /^\/(?:storage|media)\/(?:[^/]+\/)*\d+\//;

/** Outside links with these endings are copied onto the site. A web page stays a link. */
export const FILE_ENDINGS: readonly string[] =
  'pdf doc docx xls xlsx ppt pptx csv txt rtf zip rar gz tar 7z mp3 wav mp4 mov avi'.split(' ');

/** An `unusable` address is one that only the program it was copied from can load, such as a file: address. */
export type MediaSource = 'local' | 'data' | 'remote' | 'unusable';

/** The path of a whole web address, else "". */
export function urlPath(url: string): string {
  return isWebAddress(url) ? new URL(url).pathname : '';
}

export function endingOf(url: string): string {
  return /\.([^./]*)$/.exec(urlPath(url))?.[1]?.toLowerCase() ?? '';
}

/** The path and query of one of the site's stored files, whatever host name its address was written with. */
export function ownMediaPath(url: string): string | null {
  const path = urlPath(url);
  return OUR_MEDIA_PATH.test(path) ? path + new URL(url).search : null;
}

/** The address that a body keeps for a file. */
export function ownMediaSrc(url: string): string {
  return ownMediaPath(url) ?? url;
}

/** The address from which the screen loads a file of a body. */
export function drawnMediaSrc(src: string, siteAddressOf: (path: string) => string): string {
  const own = ownMediaSrc(src);
  return own.startsWith('/') && !own.startsWith('//') ? siteAddressOf(own) : own;
}

export function mediaSource(src: string, origin: string): MediaSource {
  if (src.startsWith('data:')) return 'data';
  if (!URL.canParse(src)) return 'local';
  if (!isWebAddress(src)) return 'unusable';
  return new URL(src).origin === origin ? 'local' : 'remote';
}

export function isImportableFileHref(href: string, origin: string): boolean {
  return mediaSource(href, origin) === 'remote' && FILE_ENDINGS.includes(endingOf(href));
}
