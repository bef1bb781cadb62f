import { mediaFileEndpoint } from '@velmora/core/media-file/media-file-reader';
import { fileResponse } from '../../kit/file-response';
import { STORED_FILES_PATH } from '../../kit/file-store';
import { invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';

/** Reads a file of the site's own storage for a page. Any other address is refused. */
export const mediaFileRoute = serve(mediaFileEndpoint, async ({ person, query, headers, signal }, site) => {
  const url = URL.parse(query.url);
  if (url?.origin !== site.address || !url.pathname.startsWith('/media/')) {
    return invalid({ url: ['只能讀取這個網站儲存的檔案。'] });
  }

  if (!url.pathname.startsWith(`${STORED_FILES_PATH}/`)) {
    // These are the pictures of people, which everyone may see.
    const picture = await fetch(url, { signal, redirect: 'error' });
    const type = picture.headers.get('content-type') ?? '';
    return new Response(await picture.arrayBuffer(), {
      status: picture.status,
      headers: { 'content-type': type },
    });
  }

  const [fileId = ''] = url.pathname.slice(STORED_FILES_PATH.length + 1).split('/');
  const asset = site.tables.assets.find({ fileId });
  if (asset && !site.services.assets.mayRead(person.id, asset.id))
    return refusal(403, '你沒有權限讀取這個檔案。');
  return fileResponse(site, fileId, headers);
});
