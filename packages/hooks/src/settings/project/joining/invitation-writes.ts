/*
 * Reads the open invitations of a project and sends or cancels them. Both writes go to the site
 * first and touch the cached list only after they succeed. A sent invitation makes the list be
 * read again, while a cancelled one is taken out of the cached rows directly.
 */
import { type QueryClient, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  cancelInvitation,
  inviteMember,
  type ProjectInvitation,
  readInvitations,
} from '@velmora/core/settings/project/joining/invitation-requests';
import { useMemo } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { changeCached } from '../../../http/change-cached';
import { rereadIfMissing } from '../reread-if-missing';

export const invitationsKey = (projectId: string) => ['settings', 'project-invitations', projectId] as const;

/** Only people who may manage the members of the project can read them. */
export const invitationsQuery = (http: HttpClient, projectId: string, enabled: boolean) =>
  queryOptions({
    queryKey: invitationsKey(projectId),
    queryFn: () => readInvitations(http, projectId),
    enabled,
  });

/**
 * Without the right to manage members the query is disabled, so this hook sends no request.
 */
export const useInvitations = (projectId: string, canManage: boolean) =>
  useQuery(invitationsQuery(useHttpClient(), projectId, canManage));

export interface ProjectWritesParts {
  http: HttpClient;
  cache: QueryClient;
  projectId: string;
}

export type InvitationWrites = ReturnType<typeof createInvitationWrites>;

/**
 * The functions use their closure and not `this`, so callers may take out `invite` or `cancel`
 * alone.
 */
export const createInvitationWrites = ({ http, cache, projectId }: ProjectWritesParts) => ({
  async invite(email: string): Promise<void> {
    await rereadIfMissing(cache, projectId, inviteMember(http, projectId, email));
    // Not awaited, so the invitation counts as sent before the list was read again. The new row
    // therefore appears a little later.
    void cache.invalidateQueries({ queryKey: invitationsKey(projectId) });
  },
  async cancel({ id }: ProjectInvitation): Promise<void> {
    await rereadIfMissing(cache, projectId, cancelInvitation(http, projectId, id));
    // A failed request throws above and leaves the row in the list.
    changeCached<ProjectInvitation[]>(cache, invitationsKey(projectId), (rows) =>
      rows.filter((row) => row.id !== id),
    );
  },
});

export function useInvitationWrites(projectId: string): InvitationWrites {
  const http = useHttpClient();
  const cache = useQueryClient();
  // Keeps the same functions between renders, and makes new ones when the project changes.
  return useMemo(() => createInvitationWrites({ http, cache, projectId }), [http, cache, projectId]);
}
