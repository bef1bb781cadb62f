/*
 * Holds the fixed texts for making a view or its table; lines that must name what is being made
 * are functions that take that word.
 */
import { VIEW_NAME_HINT } from '../view-words';
import { noneWords } from '../../async/read';

/** The texts for the three ways to make a view. */
export const SOURCE_CHOICE_WORDS = {
  newTable: '建立新的資料表',
  newTableLine: '從頭設計欄位，再開始填資料。',
  existing: '選擇現有的資料表',
  existingLine: '用另一種方式查看已經有的資料。',
  template: '從範本建立',
  // With `看板` this gives 「複製別人分享的看板和它的欄位，不含資料。」.
  templateLine: (word: string) => `複製別人分享的${word}和它的欄位，不含資料。`,
  noTables: noneWords('你還沒有可以建立視圖的資料表。'),
  tablesFailed: '讀不到資料表，請重新開啟。',
};

export const TEMPLATE_START_WORDS = {
  title: '從範本建立',
  name: '名稱',
  place: '專案',
  create: '建立',
  creating: '建立中…',
  noTemplates: (word: string) => noneWords(`還沒有人分享${word}範本。`),
};

/**
 * `nameHint` is the view name hint, so rewording that one changes this box too.
 */
export const NEW_TABLE_BOX_WORDS = {
  title: '新增資料表',
  name: '資料表名稱',
  nameHint: VIEW_NAME_HINT,
  place: '專案',
  placeLine: '資料表會使用這個位置的預設權限清單。',
  fields: '資料表欄位',
};
