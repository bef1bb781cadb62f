/*
 * Lists, sends and cancels a project's open invitations. Sending returns no data, so inviteMember
 * passes a look function that reads the list again and searches for the invited address.
 * Cancelling needs only the id of a row from that list.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../../http/endpoint';
import { lookInList } from '../../../http/find-new';
import type { HttpClient } from '../../../http/http-client';

/**
 * The inviter's name and the time may be missing without losing the row: they become null and
 * empty text. The email has no fallback, because an invitation cannot be recognised without it.
 */
const invitationShape = v.object({
  id: idAsText,
  email: v.string(),
  invited_by_name: v.fallback(v.nullable(v.string()), null),
  created_at: v.fallback(v.string(), ''),
});

/** An invitation that has not been answered yet. */
export type ProjectInvitation = v.InferOutput<typeof invitationShape>;

const BASE = '/project/:project/api/invitations';

export const invitationEndpoints = {
  list: endpoint({ method: 'GET', path: BASE, answer: v.object({ data: rowsOf(invitationShape) }) }),
  /** If the person was invited before, the email is sent again. */
  invite: endpoint({
    method: 'POST',
    path: BASE,
    body: v.object({ email: v.string() }),
    whenLost: 'look',
    answer: 'none',
  }),
  cancel: endpoint({ method: 'DELETE', path: `${BASE}/:id`, whenLost: 'again', answer: 'none' }),
};

export const readInvitations = async (
  http: Pick<HttpClient, 'json'>,
  project: string,
): Promise<ProjectInvitation[]> => (await call(http, invitationEndpoints.list, { params: { project } })).data;

export function inviteMember(http: HttpClient, project: string, email: string): Promise<void> {
  const look = lookInList(invitationEndpoints.invite, {
    read: () => readInvitations(http, project),
    // Ignores case, so the invitation is still found if the list spells the address with other
    // capitals than the person typed.
    isSent: (row) => row.email.toLowerCase() === email.toLowerCase(),
    // The endpoint has no answer to rebuild, so finding the row is all that counts.
    answerOf: () => true,
  });
  return call(http, invitationEndpoints.invite, { params: { project }, body: { email }, look });
}

export const cancelInvitation = (
  http: Pick<HttpClient, 'send'>,
  project: string,
  id: string,
): Promise<void> => call(http, invitationEndpoints.cancel, { params: { project, id } });
