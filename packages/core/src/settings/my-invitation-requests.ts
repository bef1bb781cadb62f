import type { HttpClient } from '../http/http-client';

/** An invitation to the person's own email, from a project that they are not in. */
export interface MyInvitation {
  id: string;
  project: { id: string; name: string };
  invited_by_name: string | null;
}

const MY_INVITATIONS = '/project/api/my-invitations';

const addressOf = (id: string) => `${MY_INVITATIONS}/${encodeURIComponent(id)}`;

export async function readMyInvitations(http: Pick<HttpClient, 'json'>): Promise<MyInvitation[]> {
  const { data } = await http.json<{ data: MyInvitation[] }>(MY_INVITATIONS);
  return data;
}

export async function acceptMyInvitation(http: Pick<HttpClient, 'send'>, id: string): Promise<void> {
  await http.send(`${addressOf(id)}/accept`, { method: 'POST' });
}

export async function declineMyInvitation(http: Pick<HttpClient, 'send'>, id: string): Promise<void> {
  await http.send(addressOf(id), { method: 'DELETE' });
}
