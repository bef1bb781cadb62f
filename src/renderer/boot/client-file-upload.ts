import { readUpdateRequiredAnswer, type UpdateRequiredAnswer } from '@velmora/core/http/update-required';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import { createBrowserFileUpload, FileUploadFailed } from '@velmora/core/web/platform/browser-file-upload';
import { clientHeaders, type ClientName } from './client-name';

export interface ClientFileUploadParts extends ClientName {
  fileUpload?: FileUpload;
  /** The addresses under which the site may hand out its own places for uploads. */
  siteAddresses: readonly string[];
  /** Offered when a refusal names no address. */
  updateUrl: string;
  onUpdateRequired(answer: UpdateRequiredAnswer): void;
  /** What the site said when it turned this build away, or null while it serves it. */
  turnedAway(): UpdateRequiredAnswer | null;
}

/** Uploads that name the program to the site, as every other request does. Other hosts hear nothing of it. */
export function createClientFileUpload(parts: ClientFileUploadParts): FileUpload {
  const { fileUpload = createBrowserFileUpload(), siteAddresses, updateUrl } = parts;
  const { onUpdateRequired, turnedAway } = parts;
  const siteOrigins = siteAddresses.map((address) => new URL(address).origin);

  return {
    async send(address, file, options) {
      const origin = URL.parse(address.url)?.origin;
      if (!origin || !siteOrigins.includes(origin)) return fileUpload.send(address, file, options);

      const refusal = turnedAway();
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
