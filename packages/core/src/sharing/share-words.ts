/*
 * Holds the Chinese texts for sharing an item, and chooses the words for a refused save.
 */
import { errorMessage } from '../http/failure-lines';

export const SHARE_TAB_WORDS = {
  externalLink: '外部連結',
  customLink: '自訂連結',
  customLinkPlaceholder: '自訂網址',
  noCustomLink: '沒有自訂連結',
  public: '公開分享',
  publicLine: '允許任何人公開瀏覽本頁面',
  privateLine: '允許任何人公開瀏覽本頁面。目前只有有權限的人打得開這個連結。',
  linkCopied: '已複製連結',
} as const;

export const SHARE_LINK_WORDS = { copy: '複製連結', copied: '已複製' } as const;

export const SAVE_FAILED = '存不起來，請再試一次。';
export const CUSTOM_LINK_FAILED = '無法儲存連結';

/**
 * `SAVE_FAILED` is handed over as the fallback for a failure without a message of its own.
 */
export const defaultRefusalWords = (failure: unknown) => errorMessage(failure, SAVE_FAILED);
