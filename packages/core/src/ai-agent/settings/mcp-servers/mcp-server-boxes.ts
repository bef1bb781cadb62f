import { shapeOf } from '../../../form/draft-shape';
import { mergedRecord } from '../../../form/merged-list';
import { DEFAULT_MCP_SERVER_TIMEOUT, type McpServer, type McpServerFields } from './mcp-server-requests';

/** The timeouts that the site accepts, in whole seconds. */
export const MCP_SERVER_TIMEOUT = { min: 1, max: 120 } as const;

/** The values of the form, as they were typed. */
export interface McpServerBoxes {
  name: string;
  enabled: boolean;
  timeout: string;
  toolNamePrefix: boolean;
  url: string;
  headers: Record<string, string> | null;
  /** Always empty at first. If it stays empty, the site keeps the stored token. */
  token: string;
}

export function mcpServerBoxesOf(server: McpServer | null): McpServerBoxes {
  return {
    name: server?.name ?? '',
    enabled: server?.enabled ?? true,
    timeout: String(server?.timeout ?? DEFAULT_MCP_SERVER_TIMEOUT),
    toolNamePrefix: server?.tool_name_prefix ?? true,
    url: server?.url ?? '',
    headers: server?.headers ? { ...server.headers } : null,
    token: '',
  };
}

/** Merges changed headers with the changes that others made between `before` and `newest`. */
export function mergeMcpServerHeaders<Changed extends Partial<Pick<McpServerBoxes, 'headers'>>>(
  changed: Changed,
  before: Pick<McpServerBoxes, 'headers'>,
  newest: Pick<McpServerBoxes, 'headers'>,
): Changed {
  if (changed.headers === undefined) return changed;
  const headers = mergedRecord({
    before: before.headers ?? {},
    changed: changed.headers ?? {},
    newest: newest.headers ?? {},
  });
  return { ...changed, headers: Object.keys(headers).length > 0 ? headers : null };
}

/** A text for comparing two drafts. It contains the typed token, so it must be neither logged nor stored. */
export const mcpServerDraftShape = (boxes: McpServerBoxes): string => shapeOf(boxes);

export const timeoutOf = (boxes: McpServerBoxes): number => Number(boxes.timeout);

export function mcpServerFieldsValid(boxes: McpServerBoxes): boolean {
  const { name, url, timeout } = mcpServerFieldsOf(boxes);
  const { min, max } = MCP_SERVER_TIMEOUT;
  return name !== '' && url !== null && Number.isInteger(timeout) && timeout >= min && timeout <= max;
}

export function mcpServerFieldsOf(boxes: McpServerBoxes): McpServerFields {
  return {
    name: boxes.name.trim(),
    enabled: boxes.enabled,
    timeout: timeoutOf(boxes),
    tool_name_prefix: boxes.toolNamePrefix,
    url: boxes.url.trim() || null,
    headers: boxes.headers,
    token: boxes.token.trim() || null,
  };
}
