import { convertedName } from '@velmora/core/media-editor/media-file-kinds';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import type {
  FileDownload,
  PictureDownloadOptions,
  PictureWork,
} from '@velmora/core/platform/platform-interfaces';

/** The browser features that a download needs. */
export interface DownloadParts {
  mediaFiles: Pick<MediaFileReader, 'read'>;
  pictureWork: Pick<PictureWork, 'convertForDownload'>;
  fileDownload: Pick<FileDownload, 'save'>;
}

/** Saves a stored file without conversion. Rejects if it cannot be read. */
export async function saveStoredFile(
  { mediaFiles, fileDownload }: Omit<DownloadParts, 'pictureWork'>,
  address: string,
  name: string,
): Promise<void> {
  const bytes = await mediaFiles.read(address);
  await fileDownload.save({ name, type: bytes.type, bytes });
}

/** Clips are always saved without conversion, whatever was chosen for pictures. */
export const saveClip = saveStoredFile;

/** Converts a picture with the chosen options and saves it. */
export async function savePicture(
  parts: DownloadParts,
  address: string,
  name: string,
  options: PictureDownloadOptions,
): Promise<void> {
  await savePictureFile(parts, await pictureFileOf(parts, address, options), name, options);
}

/**
 * Saves the result of `pictureFileOf`. Pass the same options, because the file name gets the extension of their format.
 */
export async function savePictureFile(
  { fileDownload }: Pick<DownloadParts, 'fileDownload'>,
  bytes: Blob,
  name: string,
  { format = 'png' }: PictureDownloadOptions,
): Promise<void> {
  await fileDownload.save({ name: convertedName(name, format), type: bytes.type, bytes });
}

/** Converts a picture with the chosen options, and returns the file. */
export async function pictureFileOf(
  { mediaFiles, pictureWork }: Omit<DownloadParts, 'fileDownload'>,
  address: string,
  options: PictureDownloadOptions,
): Promise<Blob> {
  return pictureWork.convertForDownload(await mediaFiles.read(address), options);
}
