import type { FileUpload } from '../../platform/platform-interfaces';

/** An upload that ended without success. */
export class FileUploadFailed extends Error {
  override readonly name = 'FileUploadFailed';
  /** 0 when no server answered. */
  readonly status: number;
  readonly answer: string;

  constructor(status: number, answer = '') {
    super(status === 0 ? 'No server answered the upload.' : `The upload was refused with status ${status}.`);
    this.status = status;
    this.answer = answer;
  }
}

/** Sends through the older kind of request, since a fetch tells no progress of the body it sends. */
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

        request.upload.onprogress = ({ loaded, total }) => onProgress?.(loaded, total || file.size);
        request.onload = () => {
          const { status, response } = request;
          if (status < 200 || status > 299) {
            return reject(new FileUploadFailed(status, typeof response === 'string' ? response : ''));
          }
          onProgress?.(file.size, file.size);
          resolve();
        };
        request.onerror = () => reject(new FileUploadFailed(0));
        request.onabort = () => reject(aborted());
        request.onloadend = () => signal?.removeEventListener('abort', abort);

        signal?.addEventListener('abort', abort, { once: true });
        request.send(file);
      }),
  };
}
