import type { SaveState } from '../../save/debounced-save';

/** Shown in the dialog of a row that somebody else has deleted. */
export const ROW_GONE = '這筆資料已經刪除，或你不能檢視它。';

/** Shown instead of the promise to try again, which could not be kept. */
export const SIGN_IN_ENDED = '登入已經結束，剛才的修改沒有存起來。';

/** The texts for the state of the last save. */
export const ROW_SAVE_HINTS: Record<SaveState, string> = {
  idle: '',
  saving: '儲存中…',
  saved: '已儲存',
  error: '儲存失敗，會再試一次',
};
