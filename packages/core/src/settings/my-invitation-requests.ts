import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { namedProjectShape } from './new-project-requests';
import { readMembers } from './project/members/member-requests';

const invitationShape = v.object({
  id: idAsText,
  project: namedProjectShape,
  invited_by_name: v.fallback(v.nullable(v.string()), null),
});

/** An invitation to the person's own email address, from a project of which they are not a member. */
export type MyInvitation = v.InferOutput<typeof invitationShape>;

const BASE = '/project/api/my-invitations';

export const myInvitationEndpoints = {
  list: endpoint({
    method: 'GET',
    path: BASE,
    answer: v.object({ data: rowsOf(invitationShape) }),
  }),
  accept: endpoint({
    method: 'POST',
    path: `${BASE}/:id/accept`,
    whenLost: 'if-missing',
    does: 'set',
    answer: 'none',
  }),
  decline: endpoint({
    method: 'DELETE',
    path: `${BASE}/:id`,
    whenLost: 'again',
    answer: 'none',
  }),
};

export const readMyInvitations = async (http: Pick<HttpClient, 'json'>): Promise<MyInvitation[]> =>
  (await call(http, myInvitationEndpoints.list)).data;

export const acceptMyInvitation = (http: HttpClient, { id, project }: MyInvitation) =>
  call(http, myInvitationEndpoints.accept, {
    params: { id },
    // Only members can read the list of members. If this succeeds, the person has joined.
    look: async () => !!(await readMembers(http, project.id)),
  });

export const declineMyInvitation = (http: Pick<HttpClient, 'send'>, id: string) =>
  call(http, myInvitationEndpoints.decline, { params: { id } });
