import * as v from 'valibot';
import { clientKeyEntry } from '../../../http/client-key';
import { addressOf, call, endpoint, rowsOf, type AnswerOf } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';
import { permissionFieldsShape, type WithPermissionFields } from '../../../permission/permission-answer';
import { flagShape, listRowEntries, projectsShape } from '../lists/list-rows';

const BASE = '/ai-agent/api/mcp-servers';

export const DEFAULT_MCP_SERVER_TIMEOUT = 30;

const headersShape = v.record(v.string(), v.string());

const serverShape = v.object({
  ...listRowEntries,
  name: v.string(),
  enabled: v.nullish(v.boolean(), true),
  /** In seconds. */
  timeout: v.nullish(v.number(), DEFAULT_MCP_SERVER_TIMEOUT),
  tool_name_prefix: v.nullish(v.boolean(), true),
  url: v.nullish(v.string(), null),
  headers: v.nullish(headersShape, null),
  /** The site never sends the token itself. */
  has_token: flagShape,
});

const fieldsShape = v.object({
  name: v.string(),
  enabled: v.boolean(),
  timeout: v.number(),
  tool_name_prefix: v.boolean(),
  url: v.nullable(v.string()),
  headers: v.nullable(headersShape),
  /** Null keeps the stored token. */
  token: v.nullable(v.string()),
});

const createShape = v.object({ ...fieldsShape.entries, ...permissionFieldsShape.entries });
/** The site keeps the fields that a save leaves out. */
const saveShape = v.object({ ...v.partial(fieldsShape).entries, ...permissionFieldsShape.entries });

export const mcpServerEndpoints = {
  list: endpoint({
    method: 'GET',
    path: BASE,
    answer: v.object({
      data: rowsOf(serverShape),
      projects: projectsShape,
      new_server_permissions: v.nullish(v.string(), null),
    }),
  }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: v.object({ ...createShape.entries, ...clientKeyEntry }),
    whenLost: 'again',
    answer: serverShape,
  }),
  update: endpoint({
    method: 'PATCH',
    path: `${BASE}/:id`,
    body: saveShape,
    whenLost: 'again',
    answer: serverShape,
  }),
  remove: endpoint({ method: 'DELETE', path: `${BASE}/:id`, whenLost: 'again', answer: v.unknown() }),
};

export type McpServer = v.InferOutput<typeof serverShape>;
export type McpServerFields = v.InferOutput<typeof fieldsShape>;
export type NewMcpServerPayload = v.InferOutput<typeof createShape>;
export type McpServerSavePayload = WithPermissionFields<v.InferOutput<typeof saveShape>>;
export type McpServerList = AnswerOf<typeof mcpServerEndpoints.list>;

export const mcpServerAddress = (id: string) => addressOf(mcpServerEndpoints.update, { params: { id } });

export const readMcpServers = (http: HttpClient) => call(http, mcpServerEndpoints.list);

export const createMcpServer = (http: HttpClient, payload: NewMcpServerPayload, clientKey: string) =>
  call(http, mcpServerEndpoints.create, { body: { ...payload, client_key: clientKey } });

export const updateMcpServer = (http: HttpClient, id: string, body: McpServerSavePayload) =>
  call(http, mcpServerEndpoints.update, { params: { id }, body });

export async function deleteMcpServer(http: HttpClient, id: string): Promise<void> {
  await call(http, mcpServerEndpoints.remove, { params: { id } });
}
