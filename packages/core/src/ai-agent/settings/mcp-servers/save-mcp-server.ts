import { changesOverNewest } from '../../../form/changes-over-newest';
import type { HttpClient } from '../../../http/http-client';
import {
  mcpServerBoxesOf,
  mcpServerFieldsOf,
  mergeMcpServerHeaders,
  type McpServerBoxes,
} from './mcp-server-boxes';
import {
  readMcpServers,
  updateMcpServer,
  type McpServer,
  type McpServerSavePayload,
} from './mcp-server-requests';

/**
 * Saves what was changed since `saved`. The request always has the whole form, so everything else is sent as the site
 * has it now. An empty token keeps the stored one.
 */
export function saveMcpServer(
  http: HttpClient,
  id: string,
  { grants, owner_id, place, ...fields }: McpServerSavePayload,
  saved: McpServerBoxes,
): Promise<McpServer> {
  const before = mcpServerFieldsOf(saved);
  const permissions = { ...(grants && { grants }), ...(owner_id && { owner_id }), ...(place && { place }) };
  const body = changesOverNewest({
    before,
    changed: { ...before, ...fields },
    async read() {
      const server = (await readMcpServers(http)).data.find((each) => each.id === id);
      // If the server was deleted, the site refuses the save.
      return server ? mcpServerFieldsOf(mcpServerBoxesOf(server)) : before;
    },
    merges: {
      headers: ({ before: old, changed, newest }) =>
        mergeMcpServerHeaders({ headers: changed }, { headers: old }, { headers: newest }).headers,
    },
    bodyOf: (changes, newest) => ({ ...newest, ...changes, ...permissions }),
  });
  return updateMcpServer(http, id, body);
}
