import { readUpdateRequiredAnswer, type UpdateRequiredAnswer } from '@velmora/core/http/update-required';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import { createBrowserFileUpload, FileUploadFailed } from '@velmora/core/web/platform/browser-file-upload';
import { clientHeaders, type ClientName } from './client-name';

export interface ClientFileUploadParts extends ClientName {
  fileUpload?: FileUpload;
  /** The site's addresses. Upload addresses that begin with one of them belong to the site. */
  siteAddresses: readonly string[];
  /** The download page for a refusal without an address. */
  updateUrl: string;
  onUpdateRequired(answer: UpdateRequiredAnswer): void;
  /** The site's response if it has refused this build, or null. */
  buildRefusal(): UpdateRequiredAnswer | null;
}

/**
 * Uploads files. The program's name and build are sent to the site, as by `createClientFetch`, but not to other hosts.
 */
export function createClientFileUpload(parts: ClientFileUploadParts): FileUpload {
  const { fileUpload = createBrowserFileUpload(), siteAddresses, updateUrl } = parts;
  const { onUpdateRequired, buildRefusal } = parts;
  const siteOrigins = siteAddresses.map((address) => new URL(address).origin);

  return {
    async send(address, file, options) {
      const origin = URL.parse(address.url)?.origin;
      if (!origin || !siteOrigins.includes(origin)) return fileUpload.send(address, file, options);

      const refusal = buildRefusal();
      if (refusal) throw new FileUploadFailed(426, JSON.stringify(refusal));
      try {
        const headers = { ...address.headers, ...clientHeaders(parts) };
        await fileUpload.send({ ...address, headers }, file, options);
      } catch (error) {
        if (error instanceof FileUploadFailed && error.status === 426) {
          onUpdateRequired(readUpdateRequiredAnswer(error.answer, updateUrl));
        }
        throw error;
      }
    },
  };
}
