/** What tells a picked file's kind. */
export interface PickedFileKind {
  readonly name: string;
  readonly type: string;
}

export const HEIC_MIME_TYPES: readonly string[] = [
  'image/heic',
  'image/heif',
  'image/heic-sequence',
  'image/heif-sequence',
];

const HEIC_ENDING = /\.hei[cf]$/i;

/** The endings that a file picker lists beside its other types. */
export const HEIC_FILE_ACCEPT = '.heic,.heif';

export const IMAGE_FILE_ACCEPT = `image/*,${HEIC_FILE_ACCEPT}`;

/** A system without a HEIF codec reports a picked photo with no type: then its name decides. */
export function isHeicFile({ name, type }: PickedFileKind): boolean {
  return type ? HEIC_MIME_TYPES.includes(type.toLowerCase()) : HEIC_ENDING.test(name);
}

export function isImageFile(file: PickedFileKind): boolean {
  return file.type.startsWith('image/') || isHeicFile(file);
}

const DRAWN_TYPE =
  /^image\/(?:a?png|p?jpe?g|gif|webp|avif|(?:x-ms-)?bmp|svg\+xml|x-icon|vnd\.microsoft\.icon)$/i;

/** Whether a page can show the picture, a HEIC photo as the JPEG that is made of it. A TIFF or PSD is only a file. */
export function isDrawnPicture(file: PickedFileKind): boolean {
  return DRAWN_TYPE.test(file.type) || isHeicFile(file);
}
