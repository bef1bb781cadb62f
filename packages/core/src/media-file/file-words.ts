export const UNNAMED_FILE = '檔案';

/** The media editor tells sizes more finely, by a `formatFileSize` of its own. */
export function formatFileSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 * 1024) return `${(bytes / 1024).toFixed(1)} KB`;
  return `${(bytes / 1024 / 1024).toFixed(1)} MB`;
}

/** A file message holds nothing of its file but the address. */
export function fileNameOfAddress(address: string): string {
  const path = (address.split(/[?#]/, 1)[0] ?? '').replace(/^[a-z][a-z\d+.-]*:\/\/[^/]*/i, '');
  const name = path.slice(path.lastIndexOf('/') + 1);
  if (!name) return UNNAMED_FILE;
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** The program asks for no place, so it says where the file went. */
export const savedToDownloadsWords = (name: string) => `「${name}」已存到「下載」資料夾`;
