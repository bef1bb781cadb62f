/*
 * Holds the texts of the memory settings and derives the bar that shows how much of the token
 * limit is used.
 */
import { usedShareBarOf } from '../used-share-bar';
import type { Memory } from './memory-requests';
import { noneWords } from '../../async/read';

export const MEMORY_SWITCH_LABEL = '使用記憶';
export const MEMORY_SWITCH_NOTE =
  '打開時，預設 Agent 與你自己的 Agent 會在對話中讀取這些記憶，並把值得記住的事情存進來。別人的 Agent 不會讀取。';
export const MEMORY_EDITORS_NOTE =
  '能編輯你的 Agent 的人，也能改變它怎麼使用你的記憶；請在那個 Agent 的「權限」分頁確認誰能編輯它。';
export const ADD_MEMORY_LABEL = '新增記憶';
export const ADD_MEMORY_WORDS = '新增';
export const EDIT_MEMORY_WORDS = '編輯';
export const SAVE_MEMORY_WORDS = '儲存';
export const CANCEL_MEMORY_EDIT_WORDS = '取消';
export const DELETE_MEMORY_WORDS = '刪除';
export const CLEAR_MEMORY_WORDS = '清除全部記憶';
export const CLEAR_MEMORY_QUESTION = '要清除全部記憶嗎？清除之後無法復原。';
export const NO_MEMORY_WORDS = noneWords('還沒有任何記憶');
export const MEMORY_LOAD_FAILED = '無法讀取記憶，請重新整理再試一次。';
export const MEMORY_SAVE_FAILED = '儲存失敗，請再試一次。';

export const mostCharactersWords = (limit: number) => `最多 ${limit} 個字`;

/**
 * Takes the fact's own number from the site, not its position in the list: 3 gives "#3".
 */
export const factNumberWords = (number: number) => `#${number}`;

/**
 * Both counts are 0 if the site sent no usable numbers, so the bar must cope with a limit of 0.
 */
export const memoryBarOf = (memory: Memory) => usedShareBarOf(memory.used_tokens, memory.token_limit);
