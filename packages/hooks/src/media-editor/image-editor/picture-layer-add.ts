import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { newImageLayer } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { uploadRefusalWords } from '@velmora/core/media-editor/asset/asset-uploads';
import { isPictureFile, isSvgSourceFile } from '@velmora/core/media-editor/media-file-kinds';
import type { NamedBlob } from '@velmora/core/platform/platform-interfaces';
import { createAssetUploader } from '../asset/asset-uploader';
import { type AssetLists, loadAssets } from '../asset/asset-reads';
import type { AssetState } from '../asset/asset-store';
import type { AssetWork } from '../asset/asset-work';
import type { Notify } from '../frame/media-editor-notify';
import type { ImageEditorStore } from './image-editor-state';
import { keepAssetOfDesign } from './keep-pictures';

export interface PictureAdding {
  editor: ImageEditorStore;
  /** Rejects when the picture cannot be drawn. The size is 0 by 0 for one without a size of its own. */
  loadPicture(url: string): Promise<Size>;
  alert(words: string): void;
}

/**
 * Shows a stored picture on the canvas. Rejects when it does not load, after telling the person. On a slow line another
 * design may be open by then: that one stays as it is.
 */
export async function addPictureLayer(
  { editor, loadPicture, alert }: PictureAdding,
  url: string,
  isSameDesign = watchDesign(editor),
): Promise<void> {
  const { width, height } = await loadPicture(url).catch((error: unknown) => {
    alert('載入圖片失敗');
    throw error;
  });
  if (!isSameDesign()) return;
  const { generateId, canvasSize, addLayer } = editor.getState();
  addLayer(newImageLayer(generateId(), url, { width, height }, canvasSize));
}

/** Returns a check of whether the editor still holds the design that it holds now. */
function watchDesign(editor: ImageEditorStore): () => boolean {
  const { currentFileId: id, loadedFromSite } = editor.getState();
  return () => {
    const now = editor.getState();
    // The first save of a new design gives it its id, and a deleted design stays on the canvas without one.
    const isFirstSave = id === null && now.loadedFromSite === loadedFromSite;
    return now.currentFileId === id || now.currentFileId === null || isFirstSave;
  };
}

/** Shows an asset on the canvas. */
export async function addAssetLayer(
  lists: AssetLists<AssetState>,
  adding: PictureAdding,
  { id, image_url, is_permanent }: Asset,
): Promise<void> {
  if (!image_url) return;
  await addPictureLayer(adding, image_url);
  // Not awaited: the picture is on the canvas.
  if (!is_permanent) void keepAssetOfDesign(lists, id);
}

export type PictureUploadWork = Pick<AssetWork, 'assets' | 'http' | 'pictureWork' | 'fileUpload'> & {
  say: Notify;
};

/** Keeps a picked file as a permanent asset and shows it on the canvas. Returns whether it is there; never rejects. */
export async function uploadPictureLayer(
  work: PictureUploadWork,
  adding: PictureAdding,
  file: NamedBlob,
): Promise<boolean> {
  if (!isPictureFile(file) && !isSvgSourceFile(file)) {
    work.say('上傳失敗：選擇的檔案不是有效的圖片，請選擇 JPG、PNG、SVG、PDF 或 AI 檔案。', 'error');
    return false;
  }
  const isSameDesign = watchDesign(adding.editor);
  const endUploading = work.say('圖片上傳中...', 'info', { stay: true });
  try {
    const uploader = createAssetUploader(work, { permanent: true, convertsSvgSources: true });
    const { image_url: url } = await uploader.upload(file);
    await loadAssets(work);
    endUploading();
    if (!url) return false;
    await addPictureLayer(adding, url, isSameDesign);
    work.say('圖片上傳成功', 'success');
    return true;
  } catch (error) {
    console.error('Failed to upload image:', error);
    endUploading();
    const refusal = isSvgSourceFile(file) ? uploadRefusalWords(error) : null;
    work.say(refusal ?? '上傳圖片失敗，請重試。', 'error');
    return false;
  }
}
