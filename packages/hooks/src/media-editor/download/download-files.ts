import { convertedName } from '@velmora/core/media-editor/media-file-kinds';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import type {
  FileDownload,
  PictureDownloadOptions,
  PictureWork,
} from '@velmora/core/platform/platform-interfaces';

/** What a download needs of the page. */
export interface DownloadEnvironment {
  mediaFiles: Pick<MediaFileReader, 'read'>;
  pictureWork: Pick<PictureWork, 'convertForDownload'>;
  fileDownload: Pick<FileDownload, 'save'>;
}

/** Saves a stored file as it is. Rejects when it cannot be read. */
export async function saveStoredFile(
  { mediaFiles, fileDownload }: Omit<DownloadEnvironment, 'pictureWork'>,
  address: string,
  name: string,
): Promise<void> {
  const bytes = await mediaFiles.read(address);
  await fileDownload.save({ name, type: bytes.type, bytes });
}

/** A clip is never drawn again, whatever was chosen for pictures. */
export const saveClip = saveStoredFile;

/** Saves a picture drawn again. */
export async function savePicture(
  environment: DownloadEnvironment,
  address: string,
  name: string,
  options: PictureDownloadOptions,
): Promise<void> {
  await savePictureFile(environment, await pictureFileOf(environment, address, options), name, options);
}

/** Saves what `pictureFileOf` made with the same options. The ending of its name follows the format. */
export async function savePictureFile(
  { fileDownload }: Pick<DownloadEnvironment, 'fileDownload'>,
  bytes: Blob,
  name: string,
  { format = 'png' }: PictureDownloadOptions,
): Promise<void> {
  await fileDownload.save({ name: convertedName(name, format), type: bytes.type, bytes });
}

/** The picture drawn again, as the file that a download saves. */
export async function pictureFileOf(
  { mediaFiles, pictureWork }: Omit<DownloadEnvironment, 'fileDownload'>,
  address: string,
  options: PictureDownloadOptions,
): Promise<Blob> {
  return pictureWork.convertForDownload(await mediaFiles.read(address), options);
}
