import { mcpServerEndpoints } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { definePermissions } from '../../../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../../../shared/permission/owner-and-place-in';
import type { Belonging } from '../../../../shared/permission/grantees';
import { DELETE, EDIT, VIEW } from '../../../../shared/permission/permission-kind';

export interface McpServerRow extends Belonging {
  id: string;
  name: string;
  enabled: boolean;
  timeout: number;
  toolNamePrefix: boolean;
  url: string;
  headers: Record<string, string> | null;
  /**
   * The practice site never calls a server and writes its tables to disk. So it does not store the token, but only
   * whether there is one.
   */
  hasToken: boolean;
}

export const mcpServerRights = definePermissions({
  name: 'mcp-server',
  path: mcpServerEndpoints.list.path,
  rights: [EDIT, DELETE, VIEW],
  move: 'replace',
  starting: { members: ['view'], executors: ['view'] },
  ...ownerAndPlaceIn('mcpServers'),
});
