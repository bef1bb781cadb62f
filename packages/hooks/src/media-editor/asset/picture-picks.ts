import type { AssetPickAnswer } from '@velmora/core/asset-picker/asset-pick-request';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { uploadRefusalWords } from '@velmora/core/media-editor/asset/asset-uploads';
import {
  assetFileName,
  isSvgSourceFile,
  SVG_TYPE,
  svgFileNameOf,
} from '@velmora/core/media-editor/media-file-kinds';
import { type PicturePick, PickRefusal } from '@velmora/core/media-editor/picture-pick';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { isHeicFile } from '@velmora/core/media-file/picture-file-kinds';
import { loadPicture } from '@velmora/core/web/platform/load-picture';
import { createAssetUploader, uploadTemporaryAsset } from './asset-uploader';
import type { AssetWork } from './asset-work';

/** How a picked picture is uploaded: as working material, and a PDF or AI file for its SVG. */
export const PICTURE_PICK_UPLOADS = { permanent: false, convertsSvgSources: true };

export interface PicturePicking {
  work: AssetWork;
  mediaFiles: Pick<MediaFileReader, 'toFile'>;
}

/** What the person picked in 選擇圖片, in its order. A list takes at most `room` new files. */
export function picturePicksOf(
  picking: PicturePicking,
  answer: AssetPickAnswer,
  room: number,
): PicturePick[] {
  if (answer?.kind === 'files') return pickPictures(picking, answer.files, room);
  return (answer?.assets ?? []).flatMap((asset) => pickAssetPicture(picking, asset) ?? []);
}

export function pickPictures(picking: PicturePicking, files: readonly File[], room: number): PicturePick[] {
  return files
    .slice(0, Math.max(0, room))
    .map((file) => (isSvgSourceFile(file) ? svgOf(picking, file) : readable(picking, file)));
}

/** Rejects for a broken picture, or one of a kind that the browser does not know, which would show as an empty tile. */
async function readable({ work }: PicturePicking, file: File): Promise<File> {
  // A HEIC photo can only be drawn once it is converted.
  if (!isHeicFile(file)) await loadPicture(file);
  // The picture is used as it is. Its asset only makes it easy to find again.
  void uploadTemporaryAsset(work, file);
  return file;
}

/** Null for an asset without a picture. */
export function pickAssetPicture(
  { mediaFiles }: Pick<PicturePicking, 'mediaFiles'>,
  { id, image_url, mime_type }: Pick<Asset, 'id' | 'image_url' | 'mime_type'>,
): Promise<File> | null {
  return image_url ? mediaFiles.toFile(image_url, assetFileName(id, endingOf(mime_type))) : null;
}

/** The SVG that the site makes of a PDF or AI file. */
export async function svgOf({ work, mediaFiles }: PicturePicking, file: File): Promise<File> {
  let asset: Asset;
  try {
    asset = await createAssetUploader(work, PICTURE_PICK_UPLOADS).upload(file);
  } catch (error) {
    const words = uploadRefusalWords(error);
    throw words === null ? error : new PickRefusal(words);
  }
  if (!asset.image_url) throw new Error('The site made no picture of the file.');
  return mediaFiles.toFile(asset.image_url, svgFileNameOf(file.name), SVG_TYPE);
}

function endingOf(type: string | null): string {
  const subtype = type?.split('/')[1] ?? 'png';
  return { jpeg: 'jpg', 'svg+xml': 'svg' }[subtype] ?? subtype;
}
