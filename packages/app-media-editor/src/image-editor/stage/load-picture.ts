import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { loadPictureFrom } from '@velmora/core/web/platform/load-picture';

/** Loads a stored picture so that its pixels can be read from a canvas. */
export async function loadPicture(
  mediaFiles: Pick<MediaFileReader, 'objectUrl'>,
  address: string,
): Promise<HTMLImageElement> {
  const { url, release } = await mediaFiles.objectUrl(address);
  return loadPictureFrom(url).finally(release);
}
