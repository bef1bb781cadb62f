import type { FileUpload } from '@velmora/core/platform/platform-interfaces';

/** A file upload for tests in Node, which has no `XMLHttpRequest`. It reports progress only once, at the end. */
export const fetchFileUpload: FileUpload = {
  async send({ url, headers }, file, { signal, onProgress } = {}) {
    const response = await fetch(url, { method: 'PUT', headers, body: file, signal });
    if (!response.ok) throw new Error(`The upload was refused with status ${response.status}.`);
    onProgress?.(file.size, file.size);
  },
};
