/** Shown when the site gave no words of its own for a list that could not be read. */
export const LIST_LOAD_FAILED = '載入清單失敗，請再試一次。';
