/*
 * Answers requests to import a picture or file, or to preview a bookmark, from an address. Both
 * imports first try to copy a file that the site already stores, and only then check the address
 * and store made-up content. That order matters: a stored file may be named by a bare path, which
 * `requireReachable` refuses because it is no complete URL.
 */
import { fileTypeOf } from '../../features/asset/media-types';
import { landscapePng } from '../../features/asset/sample-files';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { copyOfStoredFile, pathOfFile } from './body-files';

// The practice site asks no other host for anything. It draws the picture, writes the file, and makes the preview up
// from the address. A host whose name begins with "down." counts as unreachable.

export function importPicture(site: Site, url: string) {
  const copy = copyOfStoredFile(site, url);
  if (copy) return { url: copy };
  const { href } = requireReachable(url);
  const picture = landscapePng([176, 208, 226], [70, 118, 96], href.length);
  return { url: pathOfFile(site, site.files.put(picture, { name: 'picture.png', type: 'image/png' }).id) };
}

export function importFile(site: Site, url: string) {
  const copy = copyOfStoredFile(site, url);
  if (copy) return { url: copy };
  const address = requireReachable(url);
  const name = lastPartOf(address) || 'file';
  const content = `練習站代替 ${address.href} 存下的檔案。\n`;
  return { url: pathOfFile(site, site.files.put(content, { name, type: fileTypeOf(name) }).id) };
}

export function bookmarkOf(url: string) {
  const address = requireReachable(url);
  return {
    url: address.href,
    title: lastPartOf(address) || address.hostname,
    description: '練習站不會連到其他網站，這段預覽是從網址編出來的。',
    image: null,
    site: address.hostname,
  };
}

function requireReachable(url: string): URL {
  // `new URL` throws on unreadable text; asking `canParse` first turns that into the refusal
  // below.
  const address = URL.canParse(url) ? new URL(url) : null;
  if (!address || !/^https?:$/.test(address.protocol)) throw invalid({ url: ['請輸入完整的網址。'] });
  if (address.hostname.startsWith('down.')) throw invalid({ url: ['無法連到這個網址。'] });
  return address;
}

function lastPartOf({ pathname }: URL): string {
  // Empty parts are skipped, so `/a/b/` gives "b".
  const part = pathname.split('/').findLast(Boolean) ?? '';
  try {
    return decodeURIComponent(part);
  } catch {
    // Malformed escapes make decoding throw: "100%" is kept as it stands.
    return part;
  }
}
