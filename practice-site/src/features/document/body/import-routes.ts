import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { invalid } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import { fileTypeOf } from '../../assets/media-types';
import { landscapePng } from '../../assets/sample-files';
import { requireWritable } from '../page-rights';
import { copyOfStoredFile, pathOfFile } from './page-files';

/**
 * The practice site asks no other host for anything. It draws the picture, writes the file, and makes the preview up
 * from the address. A host whose name begins with "down." counts as unreachable.
 */
export const importRoutes = [
  serve(pageEndpoints.importImage, ({ person, params, body }, site) => {
    requireWritable(site, person.id, params.id);
    const copy = copyOfStoredFile(site, body.url);
    if (copy) return { url: copy };
    const { href } = requireReachable(body.url);
    const picture = landscapePng([176, 208, 226], [70, 118, 96], href.length);
    return { url: pathOfFile(site, site.files.put(picture, { name: 'picture.png', type: 'image/png' }).id) };
  }),

  serve(pageEndpoints.importFile, ({ person, params, body }, site) => {
    requireWritable(site, person.id, params.id);
    const copy = copyOfStoredFile(site, body.url);
    if (copy) return { url: copy };
    const address = requireReachable(body.url);
    const name = lastPartOf(address) || 'file';
    const { id, size, type } = site.files.put(`練習站代替 ${address.href} 存下的檔案。\n`, {
      name,
      type: fileTypeOf(name),
    });
    return { url: pathOfFile(site, id), name, size, mime: type };
  }),

  serve(pageEndpoints.createBookmark, ({ person, params, body }, site) => {
    requireWritable(site, person.id, params.id);
    const address = requireReachable(body.url);
    return {
      url: address.href,
      title: lastPartOf(address) || address.hostname,
      description: '練習站不會連到其他網站，這段預覽是從網址編出來的。',
      image: null,
      site: address.hostname,
    };
  }),
];

function requireReachable(url: string): URL {
  const address = URL.canParse(url) ? new URL(url) : null;
  if (!address || !/^https?:$/.test(address.protocol)) throw invalid({ url: ['請輸入完整的網址。'] });
  if (address.hostname.startsWith('down.')) throw invalid({ url: ['無法連到這個網址。'] });
  return address;
}

function lastPartOf({ pathname }: URL): string {
  const part = pathname.split('/').findLast(Boolean) ?? '';
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
