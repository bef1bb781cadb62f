import type { TransferFormat } from './transfer-format';

export interface ImportRequest {
  format: TransferFormat;
  text: string;
}

export const IMPORT_FAILED = '匯入失敗，請再試一次。';
export const IMPORT_TOO_LARGE = '這個檔案超過 5 MB，無法匯入。';
export const IMPORT_BAD_JSON = '這不是頁面能用的 JSON，沒有匯入任何內容。';

/** Larger than any page. The window would stop responding while the box is filled with a longer text. */
export const MOST_IMPORT_BYTES = 5 * 1024 * 1024;

/** The import failed before the content was inserted. The file itself may be fine. */
export class ImportNotSentError extends Error {
  override name = 'ImportNotSentError';
}

/**
 * Why nothing can be imported into the page now. Without this check a read-only editor would accept the content, and
 * the site would refuse to save it.
 */
export function importRefusal(page: {
  canEdit: boolean;
  locked: boolean;
  online: boolean;
  openedOffline: boolean;
}) {
  if (!page.canEdit) return '你只有檢視權限，無法匯入。';
  if (page.locked) return '頁面已鎖定，無法匯入。';
  return page.online && !page.openedOffline ? null : '目前離線，無法匯入。';
}

export const canImportText = (text: string) => text.trim() !== '';
