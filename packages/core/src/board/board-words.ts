/** The row of the sidebar that selects all views. */
export const ALL_BOARDS_WORDS = '所有看板';

/** The controls over the cards. 篩選 and 排序 have their words in their own files. */
export const BOARD_TOOLBAR_WORDS = {
  search: '搜尋記事',
  browseMode: '瀏覽方式',
  previewContent: '預覽看板內容',
  autoHeight: '自動調整看板高度',
};

/** The heading of the page, for people who use a screen reader. */
export const boardNameOf = (picked: readonly { name: string }[]): string =>
  picked.map(({ name }) => name).join('、') || ALL_BOARDS_WORDS;
