export const ROW_ID_WORDS = {
  copy: '複製',
  copied: '已複製',
  /** For a row that the site does not hold yet. */
  pending: '儲存後產生',
};
