import { ROW_TOOL_BAR_WORDS } from '../row/row-steps';
import { noneWords } from '../../async/read';

/** The label of the action that moves a row to another table. It also names the current table. */
export const changeTableLabel = (table: { name: string } | null | undefined): string =>
  ROW_TOOL_BAR_WORDS['change-table'] + (table ? `（目前在「${table.name}」）` : '');

export const CHANGE_TABLE_WORDS = {
  /** Marks the current table in the list. */
  current: '目前',
  warning: '換到別的資料表後，這筆資料在原本欄位裡的值不會帶過去。',
  empty: noneWords('沒有可以更換的資料表。'),
  confirm: '更換',
};

/** Asked when a new row is closed while required fields are empty. */
export const DISCARD_DRAFT_WORDS = {
  title: '捨棄這筆新資料？',
  message: '還有必填的欄位沒有填。捨棄後，已經輸入的內容不會保存。',
  keepFilling: '繼續填寫',
  discard: '捨棄',
};

export const ROW_CONVERT_WORDS = {
  title: ROW_TOOL_BAR_WORDS.convert,
  lead: '這筆資料會變成一份文件。選擇要放在哪個頁面底下：',
  deleteRow: '轉換後把這筆資料丟到垃圾桶',
  deleteNote: '之後還可以從垃圾桶還原。',
  keepNote: '你沒有刪除這筆資料的權限，所以它會留在資料表裡。',
  cancel: '取消',
  convert: '轉換',
};
export const ROW_CONVERT_UNSURE = '連線中斷，不確定有沒有轉為文件。請先看看文件裡有沒有。';
export const ROW_CONVERT_DONE = '已轉為文件。';
export const ROW_CONVERT_FAILED = '無法轉為文件，請再試一次。';

/** The titles of the dialogs that say that a feature needs a connection. */
export const ROW_OFFLINE_PART_TITLES = {
  history: ROW_TOOL_BAR_WORDS.history,
  share: ROW_TOOL_BAR_WORDS.share,
};
