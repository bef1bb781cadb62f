/*
 * Lists, creates, changes and deletes the roles of a project, and reads beforehand what a deletion
 * would cost. Each function passes its endpoint to `call`, and the shapes here define both the
 * parsing and the exported types. A change or deletion may be sent again when its answer is lost,
 * but a creation first needs a look at the list.
 */
import * as v from 'valibot';
import { call, endpoint, type Fresh, idAsText, rowsOf } from '../../../http/endpoint';
import { lookInList } from '../../../http/find-new';
import type { HttpClient } from '../../../http/http-client';
import { strandedViewsShape, withViewDeletionAnswer } from '../../../permission/stranded-views';
import { isSameText } from '../../../text/same-text';

/**
 * `capabilities` has no fallback on purpose of meaning: a role whose permissions cannot be read
 * must not pass for one that has none, while the other fields can be replaced by a neutral value.
 */
const roleShape = v.object({
  id: idAsText,
  name: v.fallback(v.string(), ''),
  label: v.fallback(v.string(), ''),
  is_owner_role: v.fallback(v.boolean(), false),
  capabilities: v.array(v.string()),
  member_count: v.fallback(v.number(), 0),
});
const capabilityShape = v.object({
  value: v.string(),
  label: v.string(),
  help: v.fallback(v.string(), ''),
  group: v.fallback(v.string(), ''),
  group_label: v.fallback(v.string(), ''),
});
/**
 * Without a valid `can_manage`, the roles count as read-only.
 */
const rolesShape = v.object({
  data: rowsOf(roleShape),
  capabilities: rowsOf(capabilityShape),
  can_manage: v.fallback(v.boolean(), false),
});
/**
 * The counts have no fallback, because a missing count read as 0 could make roleDeleteVerdict say
 * that nobody holds the role.
 */
const costShape = v.object({
  members: v.number(),
  shareables: v.number(),
  chat_channels: v.number(),
  stranded_views: strandedViewsShape,
});
/**
 * Shared by both bodies: creating needs both fields, changing takes either one through
 * `v.partial`.
 */
const editEntries = { name: v.string(), capabilities: v.array(v.string()) };

export type ProjectRole = v.InferOutput<typeof roleShape>;
export type CapabilityItem = v.InferOutput<typeof capabilityShape>;
export type RoleListAnswer = v.InferOutput<typeof rolesShape>;
/** What would be lost by deleting a role. */
export type RoleDeleteCost = v.InferOutput<typeof costShape>;
export type RoleEdits = Pick<ProjectRole, 'name' | 'capabilities'>;

const BASE = '/project/:project/api/roles';

export const roleEndpoints = {
  list: endpoint({ method: 'GET', path: BASE, answer: rolesShape }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: v.object(editEntries),
    whenLost: 'if-missing',
    answer: roleShape,
  }),
  change: endpoint({
    method: 'PATCH',
    path: `${BASE}/:id`,
    body: v.partial(v.object(editEntries)),
    whenLost: 'again',
    answer: roleShape,
  }),
  deleteCost: endpoint({ method: 'GET', path: `${BASE}/:id/delete-preview`, answer: costShape }),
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
  // Sending a creation twice could make two roles, so `call` also gets a way to find the role in
  // the list. The new id is unknown at that point, which leaves the name as the only thing to
  // recognise it by.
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

/**
 * With false, the spread adds nothing and the request has no body. roleDeleteSendsAnswer derives
 * the matching value from the cost.
 */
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
