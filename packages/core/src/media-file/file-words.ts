export const UNNAMED_FILE = '檔案';

/** The media editor has a `formatFileSize` of its own, which is more precise. */
export function formatFileSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 * 1024) return `${(bytes / 1024).toFixed(1)} KB`;
  return `${(bytes / 1024 / 1024).toFixed(1)} MB`;
}

/** The file name in an address. Some messages have only the address of their file. */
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

/** Files are saved without asking for a folder, so the person is told where to find them. */
export const savedToDownloadsWords = (name: string) => `「${name}」已存到「下載」資料夾`;

/** Names the picked files that are left out, for which the person would otherwise look in vain. Null if there are none. */
export function leftOutWords(files: readonly { readonly name: string }[], reason: string): string | null {
  const [first] = files;
  if (!first) return null;
  const others = files.length > 1 ? `等 ${files.length} 個檔案` : '';
  return `「${first.name}」${others}沒有加入：${reason}`;
}

export const roomForFilesWords = (room: number) => `只能再加入 ${room} 個。`;
