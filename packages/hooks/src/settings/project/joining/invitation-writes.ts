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
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';
import { rereadIfMissing } from '../reread-if-missing';

export const invitationsKey = (projectId: string) => ['settings', 'project-invitations', projectId] as const;

/** Only whoever manages the project may read them. */
export const invitationsQuery = (http: HttpClient, projectId: string, enabled: boolean) =>
  queryOptions({
    queryKey: invitationsKey(projectId),
    queryFn: () => readInvitations(http, projectId),
    enabled,
  });

export const useInvitations = (projectId: string, canManage: boolean) =>
  useQuery(invitationsQuery(useHttpClient(), projectId, canManage));

export interface ProjectWritesParts {
  http: HttpClient;
  cache: QueryClient;
  projectId: string;
}

export type InvitationWrites = ReturnType<typeof createInvitationWrites>;

export const createInvitationWrites = ({ http, cache, projectId }: ProjectWritesParts) => ({
  async invite(email: string): Promise<void> {
    const invited = (rows: ProjectInvitation[] = []) =>
      rows.some((row) => row.email.toLowerCase() === email.toLowerCase());
    try {
      await rereadIfMissing(cache, projectId, inviteMember(http, projectId, email));
    } catch (error) {
      // The row of an earlier invitation does not tell whether the mail went out again.
      const wasInvited = invited(cache.getQueryData(invitationsKey(projectId)));
      const isInvited = async () => invited(await readInvitations(http, projectId));
      if (wasInvited || !(await isDoneAfterAll(error, isInvited))) throw error;
    }
    void cache.invalidateQueries({ queryKey: invitationsKey(projectId) });
  },
  async cancel({ id }: ProjectInvitation): Promise<void> {
    try {
      await rereadIfMissing(cache, projectId, cancelInvitation(http, projectId, id));
    } catch (error) {
      const isGone = async () => !(await readInvitations(http, projectId)).some((each) => each.id === id);
      if (!(await isDoneAfterAll(error, isGone))) throw error;
    }
    changeCached<ProjectInvitation[]>(cache, invitationsKey(projectId), (rows) =>
      rows.filter((row) => row.id !== id),
    );
  },
});

export function useInvitationWrites(projectId: string): InvitationWrites {
  const http = useHttpClient();
  const cache = useQueryClient();
  return useMemo(() => createInvitationWrites({ http, cache, projectId }), [http, cache, projectId]);
}
