import { logError } from '@velmora/core/http/log-error';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { assetFileName, SVG_TYPE } from '@velmora/core/media-editor/media-file-kinds';
import type { CompressionLevel } from '@velmora/core/platform/platform-interfaces';
import { type DownloadParts, saveClip, savePicture, saveStoredFile } from './download-files';

export interface AssetSaving {
  /** Whether an SVG is saved without conversion. */
  keepSvgOriginal: boolean;
  format: 'png' | 'jpeg';
  compressionLevel: CompressionLevel;
  /** The size to which all pictures are cropped. Null keeps the size of each picture. */
  size: { width: number; height: number } | null;
}

export interface SavedAssets {
  saved: readonly Asset[];
  failed: readonly Asset[];
}

/** Saves one asset after another. `onStep` is called after each one, even if it could not be saved. */
export async function saveAssets(
  parts: DownloadParts,
  assets: readonly Asset[],
  saving: AssetSaving,
  onStep: () => void,
): Promise<SavedAssets> {
  const saved: Asset[] = [];
  const failed: Asset[] = [];
  for (const asset of assets) {
    try {
      await saveAsset(parts, asset, saving);
      saved.push(asset);
    } catch (error) {
      logError('Failed to download:', asset.id, error);
      failed.push(asset);
    }
    onStep();
  }
  return { saved, failed };
}

/** Only pictures are converted. Clips and other files are saved as they are. */
function saveAsset(
  parts: DownloadParts,
  { id, type, name, mime_type, original_url, image_url }: Asset,
  { keepSvgOriginal, format, compressionLevel, size }: AssetSaving,
): Promise<void> {
  const address = original_url || image_url;
  if (!address) return Promise.reject(new Error('The asset has no stored file.'));
  if (type === 'video') return saveClip(parts, address, assetFileName(id, 'mp4'));
  if (type === 'file') return saveStoredFile(parts, address, name ?? assetFileName(id, 'bin'));
  if (keepSvgOriginal && mime_type === SVG_TYPE) {
    return saveStoredFile(parts, address, assetFileName(id, 'svg'));
  }
  return savePicture(parts, address, assetFileName(id, 'png'), {
    ...size,
    keepAspectRatio: size === null,
    format,
    compressionLevel,
  });
}
