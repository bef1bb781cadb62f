/** Shown when the site gave no words of its own for a list that could not be read. */
export const LIST_LOAD_FAILED = '載入清單失敗，請再試一次。';

export const LIST_ACT_FAILED = '沒有完成，請再試一次。';
