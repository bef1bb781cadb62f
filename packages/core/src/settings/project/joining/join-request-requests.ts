/*
 * Lists the requests to join a project and lets a member approve or reject them. Approval is
 * confirmed through the member list, not through the request list. Rejection passes no such check.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';
import { readMembers } from '../members/member-requests';

/**
 * The name may be null, so a display needs the email to tell people apart.
 */
const joinRequestShape = v.object({
  id: idAsText,
  name: v.fallback(v.nullable(v.string()), null),
  email: v.string(),
  created_at: v.fallback(v.string(), ''),
});

/** A request of somebody who wants to join the project. */
export type JoinRequest = v.InferOutput<typeof joinRequestShape>;

const BASE = '/project/:project/api/join-requests';

export const joinRequestEndpoints = {
  list: endpoint({ method: 'GET', path: BASE, answer: v.object({ data: rowsOf(joinRequestShape) }) }),
  approve: endpoint({
    method: 'POST',
    path: `${BASE}/:id/approve`,
    whenLost: 'if-missing',
    does: 'set',
    answer: 'none',
  }),
  reject: endpoint({ method: 'DELETE', path: `${BASE}/:id`, whenLost: 'again', answer: 'none' }),
};

export const readJoinRequests = async (
  http: Pick<HttpClient, 'json'>,
  project: string,
): Promise<JoinRequest[]> => (await call(http, joinRequestEndpoints.list, { params: { project } })).data;

/**
 * Takes the whole request, not just its id: the id addresses the request, while the email is what
 * identifies the person among the members afterwards.
 */
export const approveJoinRequest = (
  http: HttpClient,
  project: string,
  { id, email }: JoinRequest,
): Promise<void> =>
  call(http, joinRequestEndpoints.approve, {
    params: { project, id },
    // Checks the members, because a missing request could also have been rejected by somebody else.
    look: async () => (await readMembers(http, project)).data.some((member) => member.email === email),
  });

/**
 * The id alone is enough here, because nothing has to be looked up after a rejection.
 */
export const rejectJoinRequest = (
  http: Pick<HttpClient, 'send'>,
  project: string,
  id: string,
): Promise<void> => call(http, joinRequestEndpoints.reject, { params: { project, id } });
