/*
 * Finds the pixel size of a picture, either from the size that a drawn source already carries or
 * by loading the file and measuring it.
 */
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import type { DownloadSource } from '@velmora/hooks/media-editor/download/download-choices-store';

/** Returns the original size of the picture. Null if it cannot be read. */
export async function readPictureSize(
  mediaFiles: Pick<MediaFileReader, 'objectUrl'>,
  source: DownloadSource,
): Promise<Size | null> {
  if (source.kind === 'drawn') return source.size;
  if (source.url === '') return null;
  try {
    // The address is held only for the measuring and must be released afterwards.
    const address = await mediaFiles.objectUrl(source.url);
    const picture = new Image();
    // Must be set before src, because setting src starts the request.
    picture.crossOrigin = 'anonymous';
    picture.src = address.url;
    // Waits until the natural size is known. finally releases the address on failure too, and the
    // rejection then ends in the catch as null.
    await picture.decode().finally(address.release);
    return { width: picture.naturalWidth, height: picture.naturalHeight };
  } catch {
    return null;
  }
}
