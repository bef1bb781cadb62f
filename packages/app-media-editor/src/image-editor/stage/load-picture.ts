import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { loadPictureFrom } from '@velmora/core/web/platform/load-picture';

/** A stored picture whose pixels a canvas may read back. */
export async function loadPicture(
  mediaFiles: Pick<MediaFileReader, 'objectUrl'>,
  address: string,
): Promise<HTMLImageElement> {
  const { url, release } = await mediaFiles.objectUrl(address);
  return loadPictureFrom(url).finally(release);
}
