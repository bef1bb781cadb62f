import { failedWords } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { newImageLayer } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { uploadRefusalWords } from '@velmora/core/media-editor/asset/asset-uploads';
import { isPictureFile, isSvgSourceFile } from '@velmora/core/media-editor/media-file-kinds';
import type { NamedBlob } from '@velmora/core/platform/platform-interfaces';
import { atPress } from '@velmora/core/web/press/at-press';
import { createAssetUploader } from '../asset/asset-uploader';
import { type AssetLists, loadAssets } from '../asset/asset-reads';
import type { AssetState } from '../asset/asset-store';
import type { AssetWork } from '../asset/asset-work';
import type { Notify } from '../frame/media-editor-notify';
import type { ImageEditorStore } from './image-editor-state';
import { keepAssetOfDesign } from './keep-pictures';

/** What the functions need that add a picture to the canvas. */
export interface PictureAdding {
  editor: ImageEditorStore;
  /** Returns the size of the picture, or 0 by 0 if it has none. Rejects if it cannot be shown. */
  loadPicture(url: string): Promise<Size>;
  /** `isAwaited` is false if the person has gone on, so that a dialog would interrupt them. */
  alert(words: string, isAwaited: boolean): void;
}

/**
 * Adds a stored picture to the canvas. If it cannot be loaded, shows a message and rejects. If another design was
 * opened meanwhile, that one is not changed. A person who has gone on, for example by typing a text, keeps their tool
 * and their selection.
 */
export async function addPictureLayer(
  { editor, loadPicture, alert }: PictureAdding,
  url: string,
  { isSameDesign, press } = startOfAdding(editor),
): Promise<void> {
  const { width, height } = await loadPicture(url).catch((error: unknown) => {
    alert('載入圖片失敗', press.isStillWaiting());
    throw error;
  });
  if (!isSameDesign()) return;
  const { canvasSize, addLayer } = editor.getState();
  addLayer(newImageLayer(url, { width, height }, canvasSize), press.isStillWaiting());
}

const startOfAdding = (editor: ImageEditorStore) => ({ isSameDesign: watchDesign(editor), press: atPress() });

/** The returned function tells whether the editor still shows the same design. */
function watchDesign(editor: ImageEditorStore): () => boolean {
  const { currentFileId: id, loadedFromSite } = editor.getState();
  return () => {
    const now = editor.getState();
    // A new design gets its id at the first save, and loses it when it is deleted. In both cases, it is still the same
    // canvas.
    const isFirstSave = id === null && now.loadedFromSite === loadedFromSite;
    return now.currentFileId === id || now.currentFileId === null || isFirstSave;
  };
}

/** Adds an asset to the canvas. */
export async function addAssetLayer(
  lists: AssetLists<AssetState>,
  adding: PictureAdding,
  { id, image_url, is_permanent }: Asset,
): Promise<void> {
  if (!image_url) return;
  await addPictureLayer(adding, image_url);
  // Not awaited, because the picture is already on the canvas.
  if (!is_permanent) void keepAssetOfDesign(lists, id);
}

export type PictureUploadWork = Pick<AssetWork, 'assets' | 'http' | 'pictureWork' | 'fileUpload'> & {
  say: Notify;
};

/**
 * Uploads a picked file as a permanent asset and adds it to the canvas. Returns whether that succeeded. Never rejects.
 */
export async function uploadPictureLayer(
  work: PictureUploadWork,
  adding: PictureAdding,
  file: NamedBlob,
): Promise<boolean> {
  if (!isPictureFile(file) && !isSvgSourceFile(file)) {
    work.say('上傳失敗：選擇的檔案不是有效的圖片，請選擇 JPG、PNG、SVG、PDF 或 AI 檔案。', 'error');
    return false;
  }
  const start = startOfAdding(adding.editor);
  const endUploading = work.say('圖片上傳中...', 'info', { stay: true });
  try {
    const uploader = createAssetUploader(work, { permanent: true, convertsSvgSources: true });
    const { image_url: url } = await uploader.upload(file);
    await loadAssets(work);
    endUploading();
    if (!url) return false;
    await addPictureLayer(adding, url, start);
    work.say('圖片上傳成功', 'success');
    return true;
  } catch (error) {
    logError('Failed to upload image:', error);
    endUploading();
    const refusal = isSvgSourceFile(file) ? uploadRefusalWords(error) : null;
    work.say(refusal ?? failedWords(error, '上傳圖片失敗，請重試。'), 'error');
    return false;
  }
}
