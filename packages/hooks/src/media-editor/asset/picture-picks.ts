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

/** Picked pictures are uploaded as temporary assets. PDF and AI files are converted to SVG. */
const PICTURE_PICK_UPLOADS = { permanent: false, convertsSvgSources: true };

/** What `picturePicksOf` needs. */
export interface PicturePicking {
  work: AssetWork;
  mediaFiles: Pick<MediaFileReader, 'toFile'>;
}

/** The pictures that the person picked in 選擇圖片, in the same order. At most `room` new files are returned. */
export function picturePicksOf(
  picking: PicturePicking,
  answer: AssetPickAnswer,
  room: number,
): PicturePick[] {
  if (answer?.kind === 'files') return pickPictures(picking, answer.files, room);
  return (answer?.assets ?? []).flatMap((asset) => pickAssetPicture(picking, asset) ?? []);
}

function pickPictures(picking: PicturePicking, files: readonly File[], room: number): PicturePick[] {
  return files
    .slice(0, Math.max(0, room))
    .map((file) => (isSvgSourceFile(file) ? svgOf(picking, file) : readable(picking, file)));
}

/** Rejects if the picture is broken or the browser cannot show its format, because it would be an empty tile. */
async function readable({ work }: PicturePicking, file: File): Promise<File> {
  // Browsers cannot show a HEIC photo before it is converted, so it is not checked here.
  if (!isHeicFile(file)) await loadPicture(file);
  // Not awaited: the picture itself is used, and the asset only makes it easy to find again.
  void uploadTemporaryAsset(work, file);
  return file;
}

/** Returns null for an asset without a picture. */
function pickAssetPicture(
  { mediaFiles }: Pick<PicturePicking, 'mediaFiles'>,
  { id, image_url, mime_type }: Pick<Asset, 'id' | 'image_url' | 'mime_type'>,
): Promise<File> | null {
  return image_url ? mediaFiles.toFile(image_url, assetFileName(id, endingOf(mime_type))) : null;
}

/** Returns the SVG that the site makes from a PDF or AI file. */
async function svgOf({ work, mediaFiles }: PicturePicking, file: File): Promise<File> {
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
