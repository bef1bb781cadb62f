import { VARIABLE_VALUE_MAX_LENGTH } from './variable-rules';

export const VARIABLE_ADD_LABEL = '＋ 新增變數';
export const VARIABLE_NEW_TITLE = '新增變數';
export const VARIABLE_EDIT_TITLE = '編輯變數';
export const VARIABLE_PLACE_LABEL = '位置';
export const VARIABLE_NAME_LABEL = '名稱';
export const VARIABLE_NAME_PLACEHOLDER = '例如 baseUrl';
export const VARIABLE_VALUE_LABEL = '值';
export const VARIABLE_VALUE_NOTE = '值不是秘密：工作流的執行與製作畫面都看得到它。密碼與金鑰請存成憑證。';
/** Shown before the expression for reading the variable. */
export const VARIABLE_EXPRESSION_LEAD = '在運算式中這樣寫：';
export const VARIABLE_SAVE = '儲存';
export const VARIABLE_CANCEL = '取消';

// The next two texts must be the same as those of the site.
export const VARIABLE_NAME_FORMAT = '名稱只能有英文字母、數字與底線，而且不能以數字開頭。';
export const VARIABLE_VALUE_TOO_LONG = `值最多 ${VARIABLE_VALUE_MAX_LENGTH.toLocaleString('en-US')} 個字元。`;

export const VARIABLE_GONE = '這個變數已經不存在，可能已被刪除。';
export const VARIABLE_NOT_CHANGEABLE = '你不能修改這個變數。';
export const VARIABLE_PLACE_NOT_ADDABLE = '你不能在這個位置新增變數。';
export const VARIABLE_PLACES_NOT_READ = '讀不到可以新增變數的位置。';
