/*
 * Describes the requests for MCP servers and checks both what is sent and what comes back. The
 * schemas come first, the endpoints use them, and the exported types are inferred from them, so a
 * changed field reaches the types by itself. The functions at the end pass an endpoint to `call`.
 * Creating also uses the list, to look for a server that may have been made already.
 */
import * as v from 'valibot';
import { call, endpoint, rowsOf, type Fresh } from '../../../http/endpoint';
import { lookInList } from '../../../http/find-new';
import type { HttpClient } from '../../../http/http-client';
import { permissionFieldsShape, type WithPermissionFields } from '../../../permission/permission-answer';
import { flag, listRowEntries, projectsShape } from '../lists/list-rows';
import { isSameText } from '../../../text/same-text';

const BASE = '/ai-agent/api/mcp-servers';

export const DEFAULT_MCP_SERVER_TIMEOUT = 30;

const headersShape = v.record(v.string(), v.string());

/**
 * Null and missing values are replaced while parsing, so a row without `timeout` comes out with 30
 * and one without `enabled` counts as enabled. Code behind this schema needs no defaults of its
 * own for them.
 */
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
  has_token: flag,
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

/**
 * A new server carries every form field. `owner_id` is left out here, while a save may include it.
 */
const createShape = v.object({
  ...fieldsShape.entries,
  ...v.omit(permissionFieldsShape, ['owner_id']).entries,
});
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
    body: createShape,
    whenLost: 'if-missing',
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

export const readMcpServers = (http: HttpClient) => call(http, mcpServerEndpoints.list);

/**
 * A lost answer leaves open whether the server was made. `look` settles this by reading the list
 * and comparing names, which works because a name may occur only once on the site. The found row
 * has the same shape as the answer to a create, so it is returned as it is.
 */
export async function createMcpServer(http: HttpClient, body: NewMcpServerPayload) {
  const look = lookInList(mcpServerEndpoints.create, {
    read: async () => (await readMcpServers(http)).data,
    isSent: ({ name }) => isSameText(name, body.name),
    answerOf: (server) => server,
  });
  return call(http, mcpServerEndpoints.create, { body, look });
}

/**
 * `body` may also be a value that is still to be worked out, as in saveMcpServer, which first
 * reads the newest server.
 */
export const updateMcpServer = (http: HttpClient, id: string, body: Fresh<McpServerSavePayload>) =>
  call(http, mcpServerEndpoints.update, { params: { id }, body });

export async function deleteMcpServer(http: HttpClient, id: string): Promise<void> {
  await call(http, mcpServerEndpoints.remove, { params: { id } });
}
