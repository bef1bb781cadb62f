import { MCP_SERVER_PANES } from '../../settings-panes';
import { panesDrawn } from '../lists/rail-tabs';
import { rowSubject, subjectRow, type RowSubject } from '../lists/row-subject';
import type { McpServer } from './mcp-server-requests';
import { NEW_MCP_SERVER_TITLE } from './mcp-server-words';

export { COMMON_PANE_TABS as MCP_SERVER_PANE_TABS } from '../lists/rail-tabs';
export {
  isSubjectReadonly as mcpServerFormReadonly,
  mayDeleteSubject as mayDeleteMcpServer,
  NEW_ROW_KEY as NEW_SERVER_KEY,
  permissionReadFailure as mcpServerReadFailure,
  subjectKey as mcpServerSubjectKey,
  subjectPermissionSource as mcpServerPermissionSource,
  waitsForPermissionRead as mcpServerWaitsForRead,
} from '../lists/row-subject';

export type McpServerSubject = RowSubject<McpServer>;

export const mcpServerPanelSubject = rowSubject<McpServer>;
export const mcpServerOfSubject = subjectRow<McpServer>;

export function mcpServerPanelTitle(subject: McpServerSubject): string {
  if (subject.kind === 'saved') return subject.row.name;
  return subject.kind === 'new' ? NEW_MCP_SERVER_TITLE : 'MCP 伺服器';
}

export const mcpServerRailPanes = (permissionShown: boolean) => panesDrawn(MCP_SERVER_PANES, permissionShown);
