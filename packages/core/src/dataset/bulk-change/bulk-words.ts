/*
 * Holds the Chinese texts for selecting rows and for changing them together. Texts that depend on
 * a number are functions, and a null count stands for a number that is not certain, which switches
 * to a wording without one.
 */
import { BULK_MOST_ROWS, type BulkMode } from './bulk-change-endpoint';

const SKIPS = '你沒有權限的資料會略過。';

/** The rows of a question. Null if their number is not certain. */
const selectedRows = (count: number | null) => (count === null ? '選取的資料' : ` ${count} 列`);

/** The texts for selecting rows and changing them together. */
export const BULK_WORDS = {
  // A title that is missing or only white space falls back to the general text, so the quotation
  // marks are never empty.
  selectRow: (title: string | null) => (title?.trim() ? `選取「${title}」` : '選取這一列'),
  selectAll: '選取所有符合篩選條件的資料',
  selected: (count: number) => `已選取 ${count} 列`,
  clear: '取消選取',
  cancel: '取消',
  overLimit: `一次最多處理 ${BULK_MOST_ROWS} 列，請縮小篩選條件`,

  progress: (done: number, total: number) => `批次處理中 ${done} / ${total} 列`,
  startFailed: '沒有辦法開始處理，請再試一次。',
  // Three cases: 0 says that no rows are left, null says that the rows have just changed, and
  // another count such as 5 is named.
  otherRows(count: number | null): string {
    if (count === 0) return '已經沒有符合條件的資料了。';
    return `符合條件的資料${count === null ? '剛才變了' : `現在是 ${count} 列`}，請確認後再試一次。`;
  },
  startUnsure: '沒有收到回應，不確定有沒有開始處理。請先看看資料有沒有改變。',
  gotIt: '知道了',

  trash: '丟到垃圾桶',
  // A count of 3 gives `將 3 列丟到垃圾桶？`, and null gives `將選取的資料丟到垃圾桶？`.
  trashTitle: (count: number | null) => `將${selectedRows(count)}丟到垃圾桶？`,
  trashMessage: `這些資料之後還可以從垃圾桶還原。${SKIPS}`,
  restore: '還原',
  restoreTitle: (count: number | null) => `還原${selectedRows(count)}？`,
  restoreMessage: SKIPS,
  forceDelete: '永久刪除',
  forceDeleteTitle: (count: number | null) => `永久刪除${selectedRows(count)}？`,
  forceDeleteMessage: `此動作無法復原。${SKIPS}`,

  editField: '編輯欄位',
  // oxlint-disable-next-line velmora/none-words-need-read -- only shown for a table that was read
  noField: '沒有可以一次修改的欄位',
  editTitle: (count: number | null) => `編輯${selectedRows(count)}`,
  field: '欄位',
  pickField: '選擇欄位',
  mode: '方式',
  modes: {
    replace: '取代',
    add: '加入',
    remove: '移除',
    clear: '清空',
  } satisfies Record<BulkMode, string>,
  value: '值',
  skipNote: '你沒有權限修改的資料會略過。',
  apply: '套用',
  applying: '處理中…',
};
