/*
 * Gives the panel of one MCP server its row, title, tabs and delete check, by fixing the shared
 * helpers for list rows to the type McpServer.
 */
import { subjectRow, type RowSubject } from '../lists/row-subject';
import type { McpServer } from './mcp-server-requests';
import { NEW_MCP_SERVER_TITLE } from './mcp-server-words';

export { COMMON_PANE_TABS as MCP_SERVER_PANE_TABS } from '../lists/rail-tabs';
export { mayDeleteSubject as mayDeleteMcpServer } from '../lists/row-subject';

export type McpServerSubject = RowSubject<McpServer>;

export const mcpServerOfSubject = subjectRow<McpServer>;

/**
 * A saved server is titled with its stored name, not with what is being typed.
 */
export function mcpServerPanelTitle(subject: McpServerSubject): string {
  if (subject.kind === 'saved') return subject.row.name;
  return subject.kind === 'new' ? NEW_MCP_SERVER_TITLE : 'MCP 伺服器';
}
