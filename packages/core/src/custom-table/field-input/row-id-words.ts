export const ROW_ID_WORDS = {
  copy: '複製',
  copied: '已複製',
  /** Shown in a new row that is not saved yet. */
  pending: '儲存後產生',
};
