// What the three settings lists (Agent, 技能, MCP) share.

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
