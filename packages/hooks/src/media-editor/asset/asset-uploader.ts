/*
 * Uploads picked files as assets and shows their progress and outcome in the 資源 tab. Batches of
 * pictures and of clips both run through `uploadEach`, which gives each file a card, sends the
 * files one by one and reports the results at the end. Pictures go through an uploader that first
 * prepares them in `pictureWork`, unless the file is sent as it is for conversion to SVG. A
 * temporary asset uses the same uploader but has no card and no message.
 */
import { logError } from '@velmora/core/http/log-error';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import {
  createAsset,
  sendAsset,
  uploadAssetFile,
  uploadRefusalWords,
  type UploadWatch,
} from '@velmora/core/media-editor/asset/asset-uploads';
import { generateId } from '@velmora/core/media-editor/generate-id';
import { isSvgSourceFile } from '@velmora/core/media-editor/media-file-kinds';
import type { NamedBlob } from '@velmora/core/platform/platform-interfaces';
import { refreshAssetCounts } from './asset-reads';
import type { AssetWork } from './asset-work';

/** How long a failed upload stays visible in the grid. */
export const FAILED_CARD_MS = 2000;

export interface AssetUploader {
  /** With `background`, HEIC photos are only converted after those for which the person is waiting. */
  upload(file: NamedBlob, options?: { background?: boolean } & UploadWatch): Promise<Asset>;
}

/** Creates an uploader that uses the same options for all pictures. */
export function createAssetUploader(
  { http, pictureWork, fileUpload }: Pick<AssetWork, 'http' | 'pictureWork' | 'fileUpload'>,
  { permanent, convertsSvgSources }: { permanent: boolean; convertsSvgSources: boolean },
): AssetUploader {
  return {
    async upload(file, { background = false, ...watch } = {}) {
      // Such a file skips `pictureWork`, so `background` has no effect on it.
      if (convertsSvgSources && isSvgSourceFile(file)) {
        return uploadAssetFile(http, fileUpload, file, { ...watch, permanent });
      }
      // If the preparation rejects, `createAsset` is not reached and the caller gets the error.
      const picture = await pictureWork.prepareForUpload(file, { background });
      return createAsset(http, fileUpload, { ...watch, picture, isPermanent: permanent });
    },
  };
}

/** 上傳資源 for pictures, PDF and AI files. */
export function uploadAssets(work: AssetWork, files: readonly NamedBlob[]): Promise<void> {
  const uploader = createAssetUploader(work, { permanent: true, convertsSvgSources: true });
  return uploadEach(work, files, {
    // A batch can wait, so its HEIC photos let a picture picked through `uploadTemporaryAsset` go
    // first.
    send: (file, onProgress) => uploader.upload(file, { background: true, onProgress }),
    failureLog: 'Failed to upload file:',
    madeWords: (count) => `成功上傳 ${count} 張圖片`,
    failedWords: (count) => `${count} 張圖片上傳失敗`,
  });
}

/** 上傳資源 for clips. */
export function uploadVideoAssets(work: AssetWork, files: readonly NamedBlob[]): Promise<void> {
  return uploadEach(work, files, {
    send: (file, onProgress) =>
      sendAsset(work.http, work.fileUpload, file, {
        kind: 'video',
        permanent: true,
        name: file.name,
        onProgress,
      }),
    failureLog: 'Failed to upload video:',
    madeWords: (count) => `成功上傳 ${count} 部影片`,
    failedWords: (count) => `${count} 部影片上傳失敗`,
  });
}

/** Uploads a picked picture as a temporary asset, without a message. Returns null if that fails. */
export async function uploadTemporaryAsset(work: AssetWork, file: NamedBlob): Promise<Asset | null> {
  try {
    const asset = await createAssetUploader(work, { permanent: false, convertsSvgSources: true }).upload(
      file,
    );
    // This shows the asset in the list at once but does not change the counts, which are not read
    // again here.
    work.assets.getState().prepend(asset);
    return asset;
  } catch (error) {
    logError('Failed to upload temporary asset:', error);
    return null;
  }
}

/**
 * What differs between batches of pictures and of clips. `send` rejects if its file fails, and
 * `uploadEach` then goes on with the next one.
 */
interface UploadKind {
  send(file: NamedBlob, onProgress: (percent: number) => void): Promise<Asset>;
  failureLog: string;
  madeWords(count: number): string;
  failedWords(count: number): string;
}

async function uploadEach(work: AssetWork, files: readonly NamedBlob[], kind: UploadKind): Promise<void> {
  if (files.length === 0) return;
  // The methods of this snapshot read the current state themselves, so they can be used throughout
  // the batch. Its data, such as `uploading`, would be out of date after the first change.
  const list = work.assets.getState();
  // Cards are told apart by a new id and not by file, because the same file may be in the batch
  // twice.
  const cards = files.map((file) => ({ file, tempId: generateId() }));
  list.addUploading(cards.map(({ tempId }) => tempId));

  let made = 0;
  let failed = 0;
  const refusals = new Set<string>();
  for (const { file, tempId } of cards) {
    try {
      // The asset is added before its card is removed, so the file does not vanish from the grid
      // in between.
      list.prepend(await kind.send(file, (percent) => list.setUploadProgress(tempId, percent)));
      list.dropUploading(tempId);
      made += 1;
    } catch (error) {
      logError(kind.failureLog, file.name, error);
      list.markUploadFailed(tempId);
      // The batch does not wait for this timer, so a failed card may disappear while later files
      // are still being sent.
      work.after(FAILED_CARD_MS, () => list.dropUploading(tempId));
      const words = uploadRefusalWords(error);
      // Null means that there are no words for this error, so it is only counted. Equal words are
      // kept once: if one file succeeds and two are refused for the same reason, `made` is 1,
      // `failed` is 0 and two messages follow.
      if (words === null) failed += 1;
      else refusals.add(words);
    }
  }

  if (made > 0) {
    work.say(kind.madeWords(made), 'success');
    // `prepend` changes only the rows, so the totals must be read again. This does not reject if
    // the request fails, so the messages below still appear.
    await refreshAssetCounts(work);
  }
  if (failed > 0) work.say(kind.failedWords(failed), 'error');
  for (const words of refusals) work.say(words, 'error');
}
