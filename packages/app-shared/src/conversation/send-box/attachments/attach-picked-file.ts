import {
  fileRefusal,
  imageRefusal,
  isUploadedUnchanged,
  TRANSCODE_JPEG_QUALITY,
  transcodeSize,
} from '@velmora/core/conversation/send-box/attachment-limits';
import { MOST_FILE_BYTES } from '@velmora/core/media-editor/asset/asset-upload-limits';
import { jpegNameOf } from '@velmora/core/media-file/jpeg-name-of';
import { isImageFile } from '@velmora/core/media-file/picture-file-kinds';
import { canvasOf } from '@velmora/core/web/platform/canvas-of';
import { convertHeicToJpeg } from '@velmora/core/web/platform/convert-heic-to-jpeg';
import type { CheckedFile } from '@velmora/hooks/media-editor/asset/picked-uploads';

export { dataUrlOf as readImagePreview } from '@velmora/core/web/platform/data-url-of';

/** Checks a picked file, and prepares a picture for its upload. Nothing is uploaded yet. */
export async function attachPickedFile(file: File, prepare = prepareImageForUpload): Promise<CheckedFile> {
  if (isImageFile(file)) {
    const picture = await prepare(file);
    if (picture) return { kind: 'attached', file: picture, isImage: true };
    return { kind: 'refused', refusal: imageRefusal(file.name) };
  }
  if (file.size > MOST_FILE_BYTES) return { kind: 'refused', refusal: fileRefusal(file.name) };
  return { kind: 'attached', file, isImage: false };
}

/** Returns the picture in a type and size that the site accepts, or null if that is not possible. */
export async function prepareImageForUpload(
  picked: File,
  convertHeic: (picture: File) => Promise<File> = convertHeicToJpeg,
): Promise<File | null> {
  try {
    const picture = await convertHeic(picked);
    if (isUploadedUnchanged(picture)) return picture;
    const jpeg = await jpegOf(picture);
    return jpeg && isUploadedUnchanged(jpeg)
      ? new File([jpeg], jpegNameOf(picture.name), { type: jpeg.type })
      : null;
  } catch {
    return null;
  }
}

async function jpegOf(picture: Blob): Promise<Blob | null> {
  const bitmap = await createImageBitmap(picture);
  try {
    const { width, height } = transcodeSize(bitmap.width, bitmap.height);
    const { canvas, pen } = canvasOf(width, height);
    // A JPEG has no transparency, and transparent areas would turn black.
    pen.fillStyle = '#ffffff';
    pen.fillRect(0, 0, width, height);
    pen.imageSmoothingQuality = 'high';
    pen.drawImage(bitmap, 0, 0, width, height);
    return await new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', TRANSCODE_JPEG_QUALITY));
  } finally {
    bitmap.close();
  }
}
