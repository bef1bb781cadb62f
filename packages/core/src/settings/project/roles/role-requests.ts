import * as v from 'valibot';
import { call, endpoint, type Fresh, idAsText, rowsOf } from '../../../http/endpoint';
import { lookInList } from '../../../http/find-new';
import type { HttpClient } from '../../../http/http-client';
import { strandedViewsShape, withViewDeletionAnswer } from '../../../permission/stranded-views';
import { isSameText } from '../../../text/same-text';

const role = v.object({
  id: idAsText,
  name: v.fallback(v.string(), ''),
  label: v.fallback(v.string(), ''),
  is_owner_role: v.fallback(v.boolean(), false),
  capabilities: v.array(v.string()),
  member_count: v.fallback(v.number(), 0),
});
const capability = v.object({
  value: v.string(),
  label: v.string(),
  help: v.fallback(v.string(), ''),
  group: v.fallback(v.string(), ''),
  group_label: v.fallback(v.string(), ''),
});
const roles = v.object({
  data: rowsOf(role),
  capabilities: rowsOf(capability),
  can_manage: v.fallback(v.boolean(), false),
});
const cost = v.object({
  members: v.number(),
  shareables: v.number(),
  chat_channels: v.number(),
  stranded_views: strandedViewsShape,
});
const edits = { name: v.string(), capabilities: v.array(v.string()) };

export type ProjectRole = v.InferOutput<typeof role>;
export type CapabilityItem = v.InferOutput<typeof capability>;
export type RoleListAnswer = v.InferOutput<typeof roles>;
/** What would be lost by deleting a role. */
export type RoleDeleteCost = v.InferOutput<typeof cost>;
export type RoleEdits = Pick<ProjectRole, 'name' | 'capabilities'>;

const BASE = '/project/:project/api/roles';

export const roleEndpoints = {
  list: endpoint({ method: 'GET', path: BASE, answer: roles }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: v.object(edits),
    whenLost: 'if-missing',
    answer: role,
  }),
  change: endpoint({
    method: 'PATCH',
    path: `${BASE}/:id`,
    body: v.partial(v.object(edits)),
    whenLost: 'again',
    answer: role,
  }),
  deleteCost: endpoint({ method: 'GET', path: `${BASE}/:id/delete-preview`, answer: cost }),
  remove: endpoint({
    method: 'DELETE',
    path: `${BASE}/:id`,
    body: v.object({ delete_stranded_views: v.optional(v.boolean()) }),
    whenLost: 'again',
    answer: 'none',
  }),
};

type Http = Pick<HttpClient, 'json'>;

export const readRoles = (http: Http, project: string): Promise<RoleListAnswer> =>
  call(http, roleEndpoints.list, { params: { project } });

export async function createRole(http: Http, project: string, body: RoleEdits): Promise<ProjectRole> {
  const look = lookInList(roleEndpoints.create, {
    read: async () => (await readRoles(http, project)).data,
    isSent: ({ name }) => isSameText(name, body.name),
    answerOf: (role) => role,
  });
  return call(http, roleEndpoints.create, { params: { project }, body, look });
}

export const updateRole = (
  http: Http,
  project: string,
  id: string,
  patch: Fresh<v.InferInput<typeof roleEndpoints.change.body>>,
): Promise<ProjectRole> => call(http, roleEndpoints.change, { params: { project, id }, body: patch });

export const readRoleDeleteCost = (http: Http, project: string, id: string): Promise<RoleDeleteCost> =>
  call(http, roleEndpoints.deleteCost, { params: { project, id } });

export const deleteRole = (
  http: Pick<HttpClient, 'send'>,
  project: string,
  id: string,
  deleteStrandedViews = false,
): Promise<void> =>
  call(http, roleEndpoints.remove, {
    params: { project, id },
    ...(deleteStrandedViews && { body: withViewDeletionAnswer() }),
  });
