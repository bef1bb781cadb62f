import type {
  PickedUploads,
  PickedUploadsParts,
  PickedUploadsState,
} from '@velmora/hooks/media-editor/asset/picked-uploads';
import { HttpClientContext } from '@velmora/hooks/http/http-client-context';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { createContext, useContext, useMemo } from 'react';
import { useStore } from 'zustand';
import { createUseKeptForPlace } from '../use-kept-for-place';
import { createSendBoxUploads, webSendBoxUploads, WITHOUT_UPLOADS } from './send-box-uploads';

/** Replaces the page's own uploads for the send boxes below it. */
export const SendBoxUploadsContext = createContext<PickedUploadsParts | null>(null);

export interface SendBoxAttachments {
  uploads: PickedUploads;
  attachments: PickedUploadsState;
}

const useKeptUploads = createUseKeptForPlace<PickedUploads>((uploads) => {
  // The site keeps what was uploaded. The others are still being uploaded, or their upload has failed.
  return uploads.getState().items.some(({ assetId }) => assetId === null);
});

/** How the page uploads what a person picks. */
export function usePickedUploadsParts(): PickedUploadsParts {
  const provided = useContext(SendBoxUploadsContext);
  const http = useContext(HttpClientContext);
  const { fileUpload } = useContext(PlatformContext);
  return useMemo(
    () => provided ?? (http && fileUpload ? webSendBoxUploads(http, fileUpload) : WITHOUT_UPLOADS),
    [provided, http, fileUpload],
  );
}

/** If a place is given, the attachments and running uploads are kept when the box is unmounted. */
export function useSendBoxAttachments(keptPlace: string | null = null): SendBoxAttachments {
  const parts = usePickedUploadsParts();
  const uploads = useKeptUploads(keptPlace, () => createSendBoxUploads(parts));
  return { uploads, attachments: useStore(uploads) };
}
