/*
 * Sets up the store of picked files for a send box, and converts between its items and the assets
 * of a message. The limit and the refusal texts are fixed here, while checking, uploading and
 * previewing come in as `PickedUploadsParts`.
 */
import type { SentAsset } from '@velmora/core/conversation/message-attachments';
import {
  MOST_ATTACHMENTS,
  tooManyAttachments,
  uploadFailed,
} from '@velmora/core/conversation/send-box/attachment-limits';
import type { HttpClient } from '@velmora/core/http/http-client';
import { sendAsset } from '@velmora/core/media-editor/asset/asset-uploads';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import {
  createPickedUploads,
  type PickedItem,
  type PickedUploads,
  type PickedUploadsParts,
  type PickedUploadsState,
} from '@velmora/hooks/media-editor/asset/picked-uploads';
import { attachPickedFile, readImagePreview } from './attach-picked-file';

/** The attachments of one send box. */
export function createSendBoxUploads(way: PickedUploadsParts): PickedUploads {
  return createPickedUploads(way, {
    most: MOST_ATTACHMENTS,
    // No attachments from elsewhere are counted towards the limit.
    roomTaken: () => 0,
    takes: () => true,
    refusals: {
      tooMany: tooManyAttachments,
      // The words of the check come first, and the general text is used only if there are none.
      refused: (name, checkWords) => checkWords ?? uploadFailed(name),
      failed: uploadFailed,
    },
  });
}

/** For a send box that is shown without a site. */
export const WITHOUT_UPLOADS: PickedUploadsParts = {
  check: attachPickedFile,
  // Rejects instead of throwing, so the caller meets it as a failed upload. Checks and previews
  // still work.
  upload: () => Promise.reject(new Error('A send box upload needs an HttpClient and a FileUpload.')),
  previewOf: readImagePreview,
};

/**
 * Replaces only the upload. The check and the preview stay those of `WITHOUT_UPLOADS`.
 */
export function webSendBoxUploads(http: HttpClient, fileUpload: FileUpload): PickedUploadsParts {
  return {
    ...WITHOUT_UPLOADS,
    upload: (file, isImage, watch) =>
      sendAsset(http, fileUpload, file, {
        ...watch,
        kind: isImage ? 'image' : 'file',
        permanent: true,
        name: file.name,
      }),
  };
}

/**
 * Leaves out items without an asset id, such as those still uploading. The order of the others is
 * kept.
 */
export function sentAssetsOf(items: readonly PickedItem[]): SentAsset[] {
  return items.flatMap(({ assetId, isImage, name, size, mimeType, preview, url }) =>
    assetId ? [{ id: assetId, isImage, name, size, mimeType, url: preview ?? url ?? '' }] : [],
  );
}

/**
 * Makes a finished item from a sent asset. A file, or an image with an empty url, gets no preview.
 */
export const pickedItemOf = ({ id, url, ...asset }: SentAsset): PickedItem => ({
  ...asset,
  key: 0,
  preview: (asset.isImage && url) || null,
  status: 'done',
  progress: null,
  failure: null,
  assetId: id,
  url,
});

export function removeAssets(
  { items, remove }: Pick<PickedUploadsState, 'items' | 'remove'>,
  assets: readonly { id: string }[],
): void {
  // Holds only the given ids, so an item whose `assetId` is null never matches and stays.
  const ids = new Set<string | null>(assets.map(({ id }) => id));
  for (const { key, assetId } of items) if (ids.has(assetId)) remove(key);
}
