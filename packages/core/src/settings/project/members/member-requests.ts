import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';
import { failureOf } from '../../../http/request-failures';
import { withViewDeletionAnswer } from '../../../permission/stranded-views';
import { withChanges } from '../with-changes';

const roleShape = v.object({ id: idAsText, name: v.string() });
const flag = v.fallback(v.boolean(), false);
const memberShape = v.object({
  id: idAsText,
  name: v.string(),
  email: v.string(),
  roles: v.array(roleShape),
  is_self: flag,
  can_change_roles: flag,
  can_remove: flag,
});
const membersShape = v.object({
  data: rowsOf(memberShape),
  can_manage: flag,
  assignable_roles: rowsOf(roleShape),
});
export const ownedWorkShape = v.object({ kind: v.string(), label: v.string(), count: v.number() });

export type RoleReference = v.InferOutput<typeof roleShape>;
export type ProjectMember = v.InferOutput<typeof memberShape>;
export type ProjectMembersAnswer = v.InferOutput<typeof membersShape>;
/** How many items of one kind a member owns in the project. */
export type OwnedWorkCount = v.InferOutput<typeof ownedWorkShape>;
export type MemberRemovalAnswer = v.InferOutput<typeof memberEndpoints.remove.answer>;

const BASE = '/project/:project/api/members';
const deletesViewsEntries = { delete_stranded_views: v.optional(v.boolean()) };

export const memberEndpoints = {
  list: endpoint({ method: 'GET', path: BASE, answer: membersShape }),
  ownedWork: endpoint({
    method: 'GET',
    path: `${BASE}/:id/owned-work`,
    answer: v.object({ owned_work: rowsOf(ownedWorkShape) }),
  }),
  setRoles: endpoint({
    method: 'PATCH',
    path: `${BASE}/:id`,
    body: v.object({ role_ids: v.array(v.string()), ...deletesViewsEntries }),
    whenLost: 'again',
    answer: memberShape,
  }),
  remove: endpoint({
    method: 'DELETE',
    path: `${BASE}/:id`,
    /** If nobody receives the member's items, the request has no body. */
    body: v.object({ receiver_id: v.optional(v.string()), ...deletesViewsEntries }),
    whenLost: 'if-missing',
    does: 'set',
    answer: v.object({ left_self: flag }),
  }),
};

type Http = Pick<HttpClient, 'json'>;

export const readMembers = (http: Http, project: string): Promise<ProjectMembersAnswer> =>
  call(http, memberEndpoints.list, { params: { project } });

export const readOwnedWork = async (http: Http, project: string, id: string): Promise<OwnedWorkCount[]> =>
  (await call(http, memberEndpoints.ownedWork, { params: { project, id } })).owned_work;

export interface RolesOfMember {
  /** Always all roles, so that the site can check that the project still has an owner. */
  roleIds: string[];
  /** The role that was added or removed. */
  changedId: string;
}

/** Reads the roles again when it is this save's turn, to keep what earlier saves and other people have changed. */
export function setMemberRoles(
  http: Http,
  project: string,
  id: string,
  { roleIds, changedId }: RolesOfMember,
  deleteStrandedViews = false,
): Promise<ProjectMember> {
  async function body() {
    const member = (await readMembers(http, project)).data.find((each) => each.id === id);
    const held = member?.roles.map((role) => role.id) ?? roleIds;
    const roles = { role_ids: withChanges(held, roleIds, [changedId]) };
    return deleteStrandedViews ? withViewDeletionAnswer(roles) : roles;
  }
  return call(http, memberEndpoints.setRoles, { params: { project, id }, body });
}

/** Also used for leaving a project. `receiverId` is the person who gets everything that the member owns in it. */
export function removeMember(
  http: Http,
  project: string,
  id: string,
  receiverId?: string,
  deleteStrandedViews = false,
): Promise<MemberRemovalAnswer> {
  const asked = { params: { project, id }, look: () => answerIfGone(http, project, id) };
  if (receiverId === undefined) return call(http, memberEndpoints.remove, asked);
  const body = { receiver_id: receiverId };
  return call(http, memberEndpoints.remove, {
    ...asked,
    body: deleteStrandedViews ? withViewDeletionAnswer(body) : body,
  });
}

async function answerIfGone(
  http: Http,
  project: string,
  memberId: string,
): Promise<MemberRemovalAnswer | null> {
  try {
    const { data } = await readMembers(http, project);
    return data.some(({ id }) => id === memberId) ? null : { left_self: false };
  } catch (error) {
    // The site responds with 404 to people who are no longer members.
    return failureOf(error)?.status === 404 ? { left_self: true } : null;
  }
}
