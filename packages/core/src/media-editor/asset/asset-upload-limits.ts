const MEGABYTE = 1024 * 1024;

/** The same limits as at the site, so that a file that is too large is refused before the upload. */
export const MOST_PICTURE_BYTES = 50 * MEGABYTE;
export const MOST_FILE_BYTES = 200 * MEGABYTE;

export function megabytesOf(bytes: number): number {
  return bytes / MEGABYTE;
}

export function mostBytesFor(kind: string): number {
  return kind === 'image' ? MOST_PICTURE_BYTES : MOST_FILE_BYTES;
}

export function tooLargeWordsFor(kind: string): string {
  return `${kind === 'image' ? '圖片' : '檔案'}最大 ${megabytesOf(mostBytesFor(kind))} MB。`;
}

export function uploadingWords(percent: number): string {
  return `上傳中 ${percent}%`;
}

export function formatFileSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < MEGABYTE) return `${(bytes / 1024).toFixed(1)} KB`;
  return `${megabytesOf(bytes).toFixed(2)} MB`;
}
