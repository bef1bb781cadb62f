/** The texts of the 資料集: its bars, its grid, and its screen without a view. */
export const GRID_WORDS = {
  search: '搜尋資料列',
  settings: '資料集設定',
  open: '開啟',
  untitled: '無標題',
  columnMenu: '欄的設定',
  freeze: '凍結欄位',
  unfreeze: '取消凍結',
  wrap: '允許換行',
  statistics: '統計數據',
  readFailed: '讀取失敗，請再試一次。',
  retry: '再試一次',
  widthEdge: '拖曳調整寬度，雙擊還原',
  columnList: '資料集列表',
  noView: '先從左邊選一個資料集，或建立一個新的。',
  noViewOffline: '先從左邊選一個資料集。',
};

export const rowCountWords = (count: number) => `共 ${count} 列`;

/** The message when a person tries to empty a required cell. */
export const requiredEmptyWords = (column: string) => `「${column}」是必填欄位，不能空白。`;
