import { AssetUploadRefusal } from '../../http/request-failures';
import type { FileUpload } from '../../platform/platform-interfaces';
import { systemTimers } from '../../time/timers';

/** If there is no progress for this time, the connection is considered lost. */
const MOST_SILENCE_MS = 120_000;
const UNREADABLE = '檔案讀不到了，可能已被修改、移動或刪除。請重新選取檔案。';

/** The server has refused the upload. */
export class FileUploadFailed extends Error {
  override readonly name = 'FileUploadFailed';
  readonly status: number;
  readonly answer: string;

  constructor(status: number, answer = '') {
    super(`The upload was refused with status ${status}.`);
    this.status = status;
    this.answer = answer;
  }
}

/** Browsers report a network error also for a file that was changed or deleted. Sending it again would not help. */
async function failNetwork(file: Blob): Promise<never> {
  await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => {
      throw new AssetUploadRefusal(UNREADABLE);
    });
  // As `fetch` does, so that `isNetworkFailure` recognises it.
  throw new TypeError('Network error');
}

/** Uses XMLHttpRequest, because `fetch` does not report the progress of an upload. */
export function createBrowserFileUpload(
  createRequest: () => XMLHttpRequest = () => new XMLHttpRequest(),
): FileUpload {
  return {
    send: (address, file, { onProgress, signal } = {}) =>
      new Promise((resolve, reject) => {
        const aborted = () => new DOMException('The upload was aborted.', 'AbortError');
        if (signal?.aborted) return reject(aborted());

        const request = createRequest();
        const abort = () => request.abort();
        request.open('PUT', address.url);
        for (const [name, value] of Object.entries(address.headers)) request.setRequestHeader(name, value);

        let stopWaiting = () => {};
        const restartTimeLimit = () => {
          stopWaiting();
          stopWaiting = systemTimers.after(MOST_SILENCE_MS, () => {
            reject(new Error('The upload has made no progress for too long.'));
            abort();
          });
        };
        request.upload.onprogress = ({ loaded, total }) => {
          restartTimeLimit();
          onProgress?.(loaded, total || file.size);
        };
        request.onload = () => {
          const { status, response } = request;
          if (status < 200 || status > 299) {
            return reject(new FileUploadFailed(status, typeof response === 'string' ? response : ''));
          }
          onProgress?.(file.size, file.size);
          resolve();
        };
        request.onerror = () => resolve(failNetwork(file));
        request.onabort = () => reject(aborted());
        request.onloadend = () => {
          stopWaiting();
          signal?.removeEventListener('abort', abort);
        };

        signal?.addEventListener('abort', abort, { once: true });
        restartTimeLimit();
        request.send(file);
      }),
  };
}
