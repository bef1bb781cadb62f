import {
  megabytesOf,
  MOST_FILE_BYTES,
  MOST_PICTURE_BYTES,
} from '../../media-editor/asset/asset-upload-limits';

export const MOST_ATTACHMENTS = 10;

export const TRANSCODE_JPEG_QUALITY = 0.85;
const TRANSCODE_LONGEST_SIDE = 2560;

const TYPES_UPLOADED_UNCHANGED = [
  'image/jpeg',
  'image/png',
  'image/gif',
  'image/webp',
  'image/bmp',
  'image/svg+xml',
];

/** Whether a picture is uploaded unchanged. Any other picture is first converted to JPEG. */
export function isUploadedUnchanged(picture: { readonly type: string; readonly size: number }): boolean {
  return TYPES_UPLOADED_UNCHANGED.includes(picture.type) && picture.size <= MOST_PICTURE_BYTES;
}

export function transcodeSize(width: number, height: number): { width: number; height: number } {
  const scale = Math.min(1, TRANSCODE_LONGEST_SIDE / Math.max(width, height));
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: scaled(width), height: scaled(height) };
}

export function tooManyAttachments(): string {
  return `一則訊息最多附加 ${MOST_ATTACHMENTS} 個圖片或檔案`;
}

export function imageRefusal(name: string): string {
  return `「${name}」無法附加：不支援的圖片格式，或壓縮後仍超過 ${megabytesOf(MOST_PICTURE_BYTES)}MB`;
}

export function fileRefusal(name: string): string {
  return `「${name}」超過 ${megabytesOf(MOST_FILE_BYTES)}MB 上限`;
}

export function uploadFailed(name: string): string {
  return `「${name}」上傳失敗，請再試一次`;
}

/** For a file that the site refused, such as a text file with the name of a picture. It would be refused again. */
export function uploadRefused(name: string, siteWords: string): string {
  return `「${name}」無法上傳：${siteWords}`;
}

/** The tooltip of the attachment button. */
export function attachTip(blockedBy: string | null | undefined, room: number): string {
  return blockedBy || (room > 0 ? '附加檔案' : tooManyAttachments());
}
