/** The properties that tell the kind of a file. */
export interface PickedFileKind {
  readonly name: string;
  readonly type: string;
}

const HEIC_MIME_TYPES: readonly string[] = [
  'image/heic',
  'image/heif',
  'image/heic-sequence',
  'image/heif-sequence',
];

const HEIC_ENDING = /\.hei[cf]$/i;

/** The file extensions to add to the `accept` of a file input. */
export const HEIC_FILE_ACCEPT = '.heic,.heif';

export const IMAGE_FILE_ACCEPT = `image/*,${HEIC_FILE_ACCEPT}`;

/** Uses the file name if there is no type, because systems without a HEIF codec report none. */
export function isHeicFile({ name, type }: PickedFileKind): boolean {
  return type ? HEIC_MIME_TYPES.includes(type.toLowerCase()) : HEIC_ENDING.test(name);
}

export function isImageFile(file: PickedFileKind): boolean {
  return file.type.startsWith('image/') || isHeicFile(file);
}

const DRAWN_TYPE =
  /^image\/(?:a?png|p?jpe?g|gif|webp|avif|(?:x-ms-)?bmp|svg\+xml|x-icon|vnd\.microsoft\.icon)$/i;

/**
 * Whether the browser can show the picture. A HEIC photo can be shown after its conversion to JPEG, but TIFF and PSD
 * files cannot.
 */
export function isDrawnPicture(file: PickedFileKind): boolean {
  return DRAWN_TYPE.test(file.type) || isHeicFile(file);
}
