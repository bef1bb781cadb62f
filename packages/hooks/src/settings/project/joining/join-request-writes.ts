/*
 * Reads the requests to join a project and approves or rejects them. After either answer has
 * succeeded, the request is removed from the cached list without reading that list again. An
 * approval also affects the members, so it makes their list be read again.
 */
import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  approveJoinRequest,
  type JoinRequest,
  readJoinRequests,
  rejectJoinRequest,
} from '@velmora/core/settings/project/joining/join-request-requests';
import { useMemo } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { changeCached } from '../../../http/change-cached';
import { membersKey } from '../members/members-query';
import { rereadIfMissing } from '../reread-if-missing';
import type { ProjectWritesParts } from './invitation-writes';

export const joinRequestsKey = (projectId: string) =>
  ['settings', 'project-join-requests', projectId] as const;

/** Only people who may manage the members of the project can read them. */
export const joinRequestsQuery = (http: HttpClient, projectId: string, enabled: boolean) =>
  queryOptions({
    queryKey: joinRequestsKey(projectId),
    queryFn: () => readJoinRequests(http, projectId),
    enabled,
  });

export const useJoinRequests = (projectId: string, canManage: boolean) =>
  useQuery(joinRequestsQuery(useHttpClient(), projectId, canManage));

export type JoinRequestWrites = ReturnType<typeof createJoinRequestWrites>;

export function createJoinRequestWrites({ http, cache, projectId }: ProjectWritesParts) {
  // Filters by id, so a request that is no longer in the cached rows changes nothing in them.
  const dropRequest = (id: string) =>
    changeCached<JoinRequest[]>(cache, joinRequestsKey(projectId), (rows) =>
      rows.filter((row) => row.id !== id),
    );

  return {
    async approve(request: JoinRequest): Promise<void> {
      await rereadIfMissing(cache, projectId, approveJoinRequest(http, projectId, request));
      // Must stay behind the awaited request. If it ran earlier, a failed approval would hide a
      // request that is still open.
      dropRequest(request.id);
      // The new member is missing from the cached member list. The read is not awaited, so for a
      // moment the person may be in neither list.
      void cache.invalidateQueries({ queryKey: membersKey(projectId) });
    },
    async reject({ id }: JoinRequest): Promise<void> {
      // A rejection adds no member, so the member list is left as it is.
      await rereadIfMissing(cache, projectId, rejectJoinRequest(http, projectId, id));
      dropRequest(id);
    },
  };
}

export function useJoinRequestWrites(projectId: string): JoinRequestWrites {
  const http = useHttpClient();
  const cache = useQueryClient();
  // Gives the same functions on each render until the client, the cache or the project changes.
  return useMemo(() => createJoinRequestWrites({ http, cache, projectId }), [http, cache, projectId]);
}
