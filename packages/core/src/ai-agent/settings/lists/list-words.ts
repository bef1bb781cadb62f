import { NO_RESPONSE_WORDS } from '../../../http/failure-lines';

// The texts that the three settings lists (Agent, 技能, MCP) have in common.

export const CANCEL_LABEL = '取消';
export const DELETE_LABEL = '刪除';
export const GOT_IT_LABEL = '知道了';
export const BLANK_CARD_NAME = '空白';
export const REQUIRED_FIELDS_PROBLEM = '請先填好「基本」分頁裡的必填欄位。';

export const AGENT_FOLD_PREFIX = 'ai:agents:';
export const SKILL_FOLD_PREFIX = 'ai:skills:';
export const MCP_SERVER_FOLD_PREFIX = 'ai:mcpServers:';

export const AGENT_LIST_LOAD_FAILED = '載入 Agent 失敗';
export const SKILL_LIST_LOAD_FAILED = '載入技能失敗';
export const MCP_SERVER_LIST_LOAD_FAILED = '載入 MCP 伺服器失敗';

export const OPEN_LIST_LABEL = '開啟選單';
export const ROW_DELETE_FAILED = '刪除失敗';
export const SETTINGS_LEAVE_QUESTION = '有尚未儲存的變更，確定要離開嗎？';

/** The toast for a failed save or deletion whose form is no longer open. */
export function lateFailureLine(name: string, failed: string, reason: string): string {
  if (reason === NO_RESPONSE_WORDS) return `「${name}」${reason}`;
  return reason === failed ? `「${name}」${failed}` : `「${name}」${failed}：${reason}`;
}
