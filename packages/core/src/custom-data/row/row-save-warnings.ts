export const FILL_REQUIRED_CARDS = '請先填好必填的欄位。';

/** Why an action was not carried out: there are unsaved edits. `step` is the name of the action, such as 還原. */
export const unsentEditsLine = (step: string, isHeld: boolean): string =>
  `剛才的修改還沒存起來，所以沒有${step}。` + (isHeld ? FILL_REQUIRED_CARDS : '請確認連線之後再試一次。');

/** Shown when the site refuses a value and the field shows its previous value again. */
export const refusedEditLine = (name: string, reason: string | null): string =>
  `「${name}」沒有儲存：${reason ?? '網站不接受這個內容。'}`;

/** The title of the toast from which text can be copied that was typed into a cell and not saved. */
export const lostWordsLine = (name: string): string => `剛才在「${name}」輸入的內容沒有存起來`;

export const ROW_BODY_UNDRAWABLE =
  '內容有無法顯示的部分。為了不弄丟它，暫時不能編輯；你可以從「版本紀錄」還原先前的版本。';

/**
 * Shown when a row's dialog was closed and some edits could not be saved. `isCertain` is false if only the response may
 * have been lost.
 */
export const lostEditsLine = (
  row: string,
  names: readonly string[],
  { isCertain }: { isCertain: boolean },
): string => `「${row}」有修改${isCertain ? '' : '可能'}沒有存起來：${names.join('、')}`;
