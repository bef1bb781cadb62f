/*
 * Holds the fixed texts for the tool settings: titles, placeholders, notes and the names of the
 * add and remove actions.
 */
import { noneWords } from '../../../async/read';

export const TOOL_ACCOUNTS_TITLE = '帳號';
export const TOOL_ACCOUNT_PLACEHOLDER = '選一個帳號';
export const GO_TO_CREDENTIALS = '前往憑證分頁';
export const MAILBOX_LABEL = '寄件信箱';
export const MAILBOX_PLACEHOLDER = '尚未選擇';

export const ENABLED_TOOLS_TITLE = '啟用工具';
export const NO_TOOL_ENABLED = noneWords('還沒有啟用任何工具。');
export const TOOLS_BEING_READ = '正在讀取中';
export const WORKFLOW_TOOLS_LOAD_FAILED = '工作流清單載入失敗，請重新整理再試一次。';
export const AVAILABLE_TOOLS_TITLE = '可用工具';
export const TOOL_SEARCH_PLACEHOLDER = '搜尋工具';
export const ADD_TOOL = '加入';

export const UNREACHABLE_SERVERS_TITLE = '有 MCP 伺服器現在連不上';
export const UNREACHABLE_SERVERS_NOTE = '它們的工具暫時不會列在可用工具裡；已經啟用的工具會保留。';

/**
 * Puts the label straight after the verb, so "查庫存" gives "加入查庫存" and each tool's button can have a
 * name of its own.
 */
export const addToolName = (label: string) => `${ADD_TOOL}${label}`;
export const removeToolName = (label: string) => `拿掉${label}`;
