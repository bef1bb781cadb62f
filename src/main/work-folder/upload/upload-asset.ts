import type { UploadAddress } from '@velmora/core/work-folder/upload-address';
import { done, refused } from '../../signed-requests/request-answers';
import { fileOutsideGitFolder } from '../places/file-inside';
import { folderKind } from '../runner/folder-kind';

/** Sends one file straight to the storage, streamed. The PUT carries no sign-in and none of the site's headers. */
export function uploadAsset(fetchUpload: typeof fetch) {
  return folderKind('upload_asset', async ({ path, most_bytes, upload }, place, signal) => {
    const found = await fileOutsideGitFolder(place, path);
    if (!found.ok) return refused(found.reason);
    const { size } = found;
    if (size > most_bytes) return refused('too_large');

    return found.opened(async (file) => {
      // A file that grows meanwhile is sent up to the size that was found.
      const body =
        size === 0 ? null : file.createReadStream({ end: size - 1, autoClose: false }).on('error', () => {});
      try {
        const response = await fetchUpload(upload.url, {
          method: 'PUT',
          headers: headersOf(upload, size),
          body,
          duplex: 'half',
          // A redirect would take the file to an address that nobody checked. Only with both of these options does
          // `fetch` keep no copy of the body for one.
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
