/**
 * Keeps the fixed words of the data pane in one place, so that its views and its title bar show
 * the same text.
 */
export const DATA_LOADING = '載入中…';
export const DATA_EMPTY = '沒有資料。';
export const DATA_TRUNCATED = '資料太多，只儲存了前面一部分項目。';
export const FIELDS_CUT = '欄位太多，這裡只顯示前面一部分。';

export const DATA_SEARCH_OPEN = '搜尋資料';
export const DATA_SEARCH_CLOSE = '關閉搜尋';
export const DATA_SEARCH_LABEL = '搜尋資料';
export const DATA_SEARCH_PLACEHOLDER = '搜尋名稱或內容';

export const itemCountText = (count: number): string => `${count} 筆`;

/**
 * For example, 1 and 2 give 找到 1 筆，共 2 筆.
 */
export const foundItemsText = (found: number, count: number): string => `找到 ${found} 筆，共 ${count} 筆`;
