export const SETTINGS_TAB_NOT_OPEN = '尚未開放';
export const CODE_RULE = '5 到 15 個字，只能用小寫英文、數字和 -，整個網站不能重複。';
export const CODE_MAX_LENGTH = 15;
/** Asked before a form with unsaved changes is closed. */
export const UNSAVED_BOX_QUESTION = '還有沒儲存的內容，確定要離開嗎？';

export const SAVE_LABEL = '儲存';
export const SAVING_LABEL = '儲存中…';
export const SAVED_NOTE = '已儲存';
export const SAVE_FAILED = '儲存失敗';
/** Names the item in the message, because its form is no longer open. */
export const lateRefusalOf = (name: string, words: string) => `「${name.trim()}」：${words}`;
export const CREDENTIAL_DRIVE_PICKER_LABEL = '選擇雲端硬碟檔案';
