import { isWebAddress } from '@velmora/core/text/is-web-address';

/** The path of a file in the site's media library, such as /storage/55/photo.png. */
const OUR_MEDIA_PATH = /^\/(?:storage|media)\/(?:[^/]+\/)*\d+\//;

/** Links to other hosts with these extensions are copied to the site. Web pages stay links. */
const FILE_ENDINGS: readonly string[] =
  'pdf doc docx xls xlsx ppt pptx csv txt rtf zip rar gz tar 7z mp3 wav mp4 mov avi'.split(' ');

/** An `unusable` address can only be loaded by the program from which it was copied, for example a file: address. */
export type MediaSource = 'local' | 'data' | 'remote' | 'unusable';

/** Returns the path of a complete web address, and otherwise an empty text. */
export function urlPath(url: string): string {
  return isWebAddress(url) ? new URL(url).pathname : '';
}

export function endingOf(url: string): string {
  return /\.([^./]*)$/.exec(urlPath(url))?.[1]?.toLowerCase() ?? '';
}

/** Returns the path and the query of a file that is stored on the site, whatever host name its address has. */
function ownMediaPath(url: string): string | null {
  const path = urlPath(url);
  return OUR_MEDIA_PATH.test(path) ? path + new URL(url).search : null;
}

/** Returns the address that is stored in a body for a file. */
export function ownMediaSrc(url: string): string {
  return ownMediaPath(url) ?? url;
}

/** Returns the address from which a file of a body is loaded. */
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
