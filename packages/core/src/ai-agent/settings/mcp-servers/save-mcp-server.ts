import type { HttpClient } from '../../../http/http-client';
import { mergeMcpServerHeaders, type McpServerBoxes } from './mcp-server-boxes';
import {
  readMcpServers,
  updateMcpServer,
  type McpServer,
  type McpServerSavePayload,
} from './mcp-server-requests';

/** Saves what was changed since `saved`. Headers that another window has added meanwhile stay. */
export async function saveMcpServer(
  http: HttpClient,
  id: string,
  payload: McpServerSavePayload,
  saved: McpServerBoxes,
): Promise<McpServer> {
  if (payload.headers === undefined) return updateMcpServer(http, id, payload);
  const newest = (await readMcpServers(http)).data.find((server) => server.id === id);
  return updateMcpServer(http, id, newest ? mergeMcpServerHeaders(payload, saved, newest) : payload);
}
