import { cutText } from '../../text/cut-text';
import { ROW_GONE } from '../row/row-save-hints';

export const FILL_REQUIRED_CARDS = '請先填好必填的欄位。';

/** Why a step that would leave edits behind was not taken. `step` is a word such as 還原. */
export const unsentEditsLine = (step: string, isHeld: boolean): string =>
  `剛才的修改還沒存起來，所以沒有${step}。` + (isHeld ? FILL_REQUIRED_CARDS : '請確認連線之後再試一次。');

/** The site does not take a value, and the box shows the one before it again. */
export const refusedEditLine = (name: string, reason: string | null): string =>
  `「${name}」沒有儲存：${reason ?? '網站不接受這個內容。'}`;

/** The cell is gone with its row or its field. The typed words stand in the line, so that they can be copied from there. */
export const lostCellLine = (name: string, words: string, reason: string | null = ROW_GONE): string =>
  refusedEditLine(name, reason) + (words && `你輸入的是：${cutText(words, LONGEST_LOST_WORDS, '…')}`);

const LONGEST_LOST_WORDS = 500;

export const ROW_BODY_UNDRAWABLE =
  '內容有無法顯示的部分。為了不弄丟它，暫時不能編輯；你可以從「版本紀錄」還原先前的版本。';

/** The box is gone, and with it the edits that could not be saved. */
export const lostEditsLine = (row: string, names: readonly string[]): string =>
  `「${row}」有修改沒有存起來：${names.join('、')}`;
