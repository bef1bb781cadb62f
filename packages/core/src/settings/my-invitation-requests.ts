import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { NamedProject } from './new-project-requests';
import { readMembers } from './project/members/member-requests';

const Invitation = v.object({
  id: idAsText,
  project: NamedProject,
  invited_by_name: v.fallback(v.nullable(v.string()), null),
});

/** An invitation to the person's own email address, from a project of which they are not a member. */
export type MyInvitation = v.InferOutput<typeof Invitation>;

const BASE = '/project/api/my-invitations';

export const listMyInvitations = endpoint({
  method: 'GET',
  path: BASE,
  answer: v.object({ data: rowsOf(Invitation) }),
});
export const acceptInvitation = endpoint({
  method: 'POST',
  path: `${BASE}/:id/accept`,
  whenLost: 'if-missing',
  answer: 'none',
});
export const declineInvitation = endpoint({
  method: 'DELETE',
  path: `${BASE}/:id`,
  whenLost: 'again',
  answer: 'none',
});

export const readMyInvitations = async (http: Pick<HttpClient, 'json'>): Promise<MyInvitation[]> =>
  (await call(http, listMyInvitations)).data;

export const acceptMyInvitation = (http: HttpClient, { id, project }: MyInvitation) =>
  call(http, acceptInvitation, {
    params: { id },
    // Only members can read the list of members. If this succeeds, the person has joined.
    look: async () => !!(await readMembers(http, project.id)),
  });

export const declineMyInvitation = (http: Pick<HttpClient, 'send'>, id: string) =>
  call(http, declineInvitation, { params: { id } });
