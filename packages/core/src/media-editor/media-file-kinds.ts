import {
  HEIC_FILE_ACCEPT,
  IMAGE_FILE_ACCEPT,
  isImageFile,
  type PickedFileKind,
} from '../media-file/picture-file-kinds';
import type { CompressionLevel } from '../platform/platform-interfaces';

/** Exported again under the names that the media editor uses. */
export {
  IMAGE_FILE_ACCEPT as PICTURE_FILE_ACCEPT,
  isImageFile as isPictureFile,
} from '../media-file/picture-file-kinds';

export const SVG_TYPE = 'image/svg+xml';
/** These may be animated, and would lose their animation if they were made smaller. */
const MAYBE_ANIMATED_TYPES: readonly string[] = ['image/gif', 'image/webp'];

/** Files that the site converts to SVG. */
const SVG_SOURCE_FILE_ACCEPT = '.pdf,.ai,application/pdf';
export const PICTURE_PICKER_ACCEPT = `${IMAGE_FILE_ACCEPT},${SVG_SOURCE_FILE_ACCEPT}`;
export const ASSET_UPLOAD_ACCEPT = `${PICTURE_PICKER_ACCEPT},video/mp4,video/webm,video/quicktime`;
export const EDITOR_PICTURE_ACCEPT = `image/png, image/jpeg, image/webp, image/svg+xml, .svg, ${HEIC_FILE_ACCEPT}, ${SVG_SOURCE_FILE_ACCEPT}`;

/** The limits for converted pictures: the longest side in pixels, and the quality from 0 to 1. */
export const UPLOAD_MAX_DIMENSION = 2048;
export const UPLOAD_INITIAL_QUALITY = 0.8;
export const UPLOAD_MAX_MEGABYTES = 2;
export const MAKE_MAX_DIMENSION = 1024;
export const MAKE_QUALITY = 0.6;
export const FIRST_FRAME_QUALITY = 0.8;

export const DOWNLOAD_COMPRESSION: Record<CompressionLevel, { maxSizeMB: number; quality: number }> = {
  original: { maxSizeMB: 100, quality: 1 },
  high: { maxSizeMB: 10, quality: 0.8 },
  medium: { maxSizeMB: 5, quality: 0.6 },
  low: { maxSizeMB: 1, quality: 0.4 },
};

/** Checks the name too, because browsers report different types or none for an AI file. */
export function isSvgSourceFile({ name, type }: PickedFileKind): boolean {
  return /\.(pdf|ai)$/i.test(name) || type === 'application/pdf';
}

export function isSvgAddress(url: string): boolean {
  if (/^data:/i.test(url)) return /^data:image\/svg\+xml[;,]/i.test(url);
  return /\.svg$/i.test(url.split(/[?#]/, 1)[0] ?? '');
}

export function splitUploadPicks<Picked extends PickedFileKind>(
  files: Iterable<Picked>,
): { pictures: Picked[]; clips: Picked[]; others: Picked[] } {
  const isPicture = (file: Picked) => isImageFile(file) || isSvgSourceFile(file);
  const isClip = (file: Picked) => file.type.startsWith('video/');
  const picked = [...files];
  return {
    pictures: picked.filter(isPicture),
    clips: picked.filter(isClip),
    others: picked.filter((file) => !isPicture(file) && !isClip(file)),
  };
}

/** The name of the SVG that the site makes from a PDF or AI file. */
export function svgFileNameOf(name: string): string {
  return `${withoutEnding(name) || 'file'}.svg`;
}

export function storedSvgName(filename: string): string {
  return `${withoutEnding(filename)}.svg`;
}

export function convertedName(filename: string, format: string): string {
  return `${filename.replace(/\.(png|jpe?g)$/i, '')}.${format === 'jpeg' ? 'jpg' : 'png'}`;
}

export function assetFileName(id: string | number, extension: string): string {
  return `asset-${id}.${extension}`;
}

/** An SVG is never drawn on a canvas, because that would convert it to pixels. */
export function keepsSvgAsIs(picture: { readonly type: string }): boolean {
  return picture.type === SVG_TYPE;
}

export function takesUploadAsIs(picture: { readonly type: string; readonly size: number }): boolean {
  return (
    keepsSvgAsIs(picture) ||
    MAYBE_ANIMATED_TYPES.includes(picture.type) ||
    picture.size <= UPLOAD_MAX_MEGABYTES * 1024 * 1024
  );
}

/** JPEG does not support transparency, so the background becomes white. */
export function needsWhiteBackground(format: string): boolean {
  return format === 'jpeg';
}

export function compressionPercent(level: CompressionLevel): string {
  return `${Math.round(DOWNLOAD_COMPRESSION[level].quality * 100)}%`;
}

function withoutEnding(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? name : name.slice(0, dot);
}
