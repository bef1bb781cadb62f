import { noneWords } from '../../async/read';

/** The texts of the menu 篩選. */
export const ROW_FILTER_WORDS = {
  filter: '篩選',
  /** The accessible name of the tabs. There is one for each shown view. */
  tabs: '依視圖篩選',
  needsTable: '選擇一張資料表後才能用欄位篩選',
  nothingToFilter: '這張資料表沒有可以篩選的欄位',
  rowState: '資料狀態',
  clear: '清除篩選',
  leftNothing: noneWords('沒有符合篩選條件的資料'),
  typeWords: '輸入文字',
  noLimit: '不限',
  condition: '條件',
  byValue: '依條件',
  empty: '空值',
  notEmpty: '非空值',
  min: '最小',
  max: '最大',
  startMoment: '開始日期時間',
  endMoment: '結束日期時間',
  searching: '搜尋中…',
  nobodyFound: noneWords('找不到符合的人員'),
  noRowFound: noneWords('找不到符合的資料'),
};
