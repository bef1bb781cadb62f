/*
 * Holds the texts of the MCP server form and its panel, and picks those that depend on the
 * server's state.
 */
import type { RowSubject } from '../lists/row-subject';
import type { McpServer } from './mcp-server-requests';

export const NEW_MCP_SERVER_TITLE = '新增 MCP 伺服器';
export const MCP_SERVER_EMPTY_PANEL = '從左側選一個 MCP 伺服器，或建立新伺服器';

export const MCP_SERVER_BASIC_SECTION = '基本';
export const MCP_SERVER_HTTP_SECTION = 'HTTP 設定';

export const MCP_SERVER_FIELD_LABELS = {
  name: '名稱',
  enabled: '啟用',
  timeout: '逾時（秒）',
  toolNamePrefix: '工具名稱加伺服器前綴',
  url: '伺服器網址',
  token: 'Service Token',
  headers: 'HTTP Headers',
} as const;

/**
 * Quotes the label of `toolNamePrefix` word for word, so both must be changed together.
 */
export const MCP_SERVER_NAME_HELP =
  '名稱在全站不能重複。開著「工具名稱加伺服器前綴」時，它會加在 AI 看到的每個工具名稱前面。';
export const MCP_SERVER_ENABLED_HELP = '停用的伺服器不會被連線，工具也不會出現在 chat agent。';
export const MCP_SERVER_PREFIX_HELP =
  '關掉後，工具名稱前面不加伺服器名稱，可能蓋掉本站自己的工具。只有全域管理員可以關掉。';
export const MCP_SERVER_URL_HELP =
  '網址要寫上通訊埠。少了它就是 443，而 443 是本站自己的網頁伺服器，這個站會變成打給自己，回來的答案會讓人看不懂。';
export const MCP_SERVER_HEADERS_HELP = '額外要帶的標頭。';

export const MCP_SERVER_URL_PLACEHOLDER = 'https://mcp.example.com:8443/mcp';
/**
 * Tells the person that a blank box changes nothing. This holds because mcpServerFieldsOf turns a
 * blank token into null, which keeps the stored one.
 */
export const MCP_SERVER_TOKEN_PLACEHOLDER = '（留白＝不更動）';
export const MCP_SERVER_HEADER_KEY_PLACEHOLDER = 'Header';

/**
 * Null stands for a server that is not stored yet, and gets the same text as a stored server
 * without a token.
 */
export function mcpServerTokenHelp(server: { has_token: boolean } | null): string {
  return server?.has_token
    ? '已經存了一組 Service Token。留白就保留原本那組；要換的話才填新的。'
    : // oxlint-disable-next-line velmora/none-words-need-read -- said of a server that was read
      '還沒有 Service Token。填一組才能連上需要驗證的伺服器。';
}

/**
 * Narrowing by `kind` comes first, because only a saved subject has a row to take the name from.
 */
export function mcpServerPanelTitle(subject: RowSubject<McpServer>): string {
  if (subject.kind === 'saved') return subject.row.name;
  return subject.kind === 'new' ? NEW_MCP_SERVER_TITLE : 'MCP 伺服器';
}

export const mcpServerDeleteQuestion = (name: string) =>
  `確定要刪除「${name}」嗎？它的工具會從 chat agent 消失。`;
