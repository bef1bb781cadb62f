import type { UploadAddress } from '@velmora/core/work-folder/upload-address';
import { done, refused } from '../../signed-requests/request-answers';
import type { Git } from '../git/create-git';
import { fileOutsideGitFolder } from '../places/file-inside';
import { folderKind } from '../runner/folder-kind';

/**
 * Uploads one file directly to the storage, as a stream. The PUT contains neither the sign-in nor the site's headers.
 */
export function uploadAsset(fetchUpload: typeof fetch, git: Git) {
  return folderKind('upload_asset', async ({ path, most_bytes, upload }, place, signal) => {
    const found = await fileOutsideGitFolder(git, place, path);
    if (!found.ok) return refused(found.reason);
    const { size } = found;
    if (size > most_bytes) return refused('too_large');

    return found.opened(async (file) => {
      // If the file grows meanwhile, only the size that was found is sent.
      const body =
        size === 0 ? null : file.createReadStream({ end: size - 1, autoClose: false }).on('error', () => {});
      try {
        const response = await fetchUpload(upload.url, {
          method: 'PUT',
          headers: headersOf(upload, size),
          body,
          duplex: 'half',
          // A redirect would send the file to an address that was not checked. `fetch` only avoids keeping a copy of
          // the body for redirects if both of these options are set.
          redirect: 'error',
          window: null,
          signal,
        });
        await response.body?.cancel().catch(() => {});
        if (response.ok) return done({ upload_id: upload.id, bytes: size });
        console.warn('[upload_asset] the storage refused the file', response.status);
      } catch (error) {
        signal.throwIfAborted();
        console.warn('[upload_asset] the file was not sent', error);
      } finally {
        body?.destroy();
      }
      return refused('upload_failed');
    });
  });
}

function headersOf(upload: UploadAddress, size: number): Headers {
  const headers = new Headers(upload.headers);
  headers.set('Content-Length', String(size));
  return headers;
}
