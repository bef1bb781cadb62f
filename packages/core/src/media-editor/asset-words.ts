export const ASSETS_LOADING = '載入中...';
export const TEMPORARY_BADGE = '暫存';
export const FILE_BADGE = '檔案';

/** The type on a file's card: its name's last ending, in capitals. */
export function fileTypeLabel(name: string | null | undefined): string {
  return /\.([a-z\d]{1,8})$/i.exec(name ?? '')?.[1]?.toUpperCase() ?? FILE_BADGE;
}
