/*
 * Reads the members of a project and changes the cached answer after a write. Reading, changing
 * and invalidating all go through `membersKey`, so a write reaches the same entry that the list is
 * shown from.
 */
import { type QueryClient, queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  type MemberRemovalAnswer,
  type ProjectMember,
  type ProjectMembersAnswer,
  readMembers,
} from '@velmora/core/settings/project/members/member-requests';
import { useHttpClient } from '../../../http/http-client-context';
import { changeCached } from '../../../http/change-cached';

/**
 * The project id is part of the key, so each project has its own entry and a change in one does
 * not touch another.
 */
export const membersKey = (projectId: string) => ['settings', 'project-members', projectId] as const;

export const membersQuery = (http: Pick<HttpClient, 'json'>, projectId: string) =>
  queryOptions({ queryKey: membersKey(projectId), queryFn: () => readMembers(http, projectId) });

export const useMembers = (projectId: string) => useQuery(membersQuery(useHttpClient(), projectId));

export const changeCachedMembers = (
  cache: QueryClient,
  projectId: string,
  change: (members: ProjectMember[]) => ProjectMember[],
): void =>
  changeCached<ProjectMembersAnswer>(cache, membersKey(projectId), (held) => ({
    ...held,
    data: change(held.data),
  }));

/** A person who has left can no longer read the list, so it is only updated after the removal of somebody else. */
export function afterMemberRemoved(
  cache: QueryClient,
  projectId: string,
  memberId: string,
  { left_self: hasLeft }: MemberRemovalAnswer,
): void {
  // Filtering by id changes nothing if the row is already gone, so a repeated call does no harm.
  if (!hasLeft)
    changeCachedMembers(cache, projectId, (members) => members.filter(({ id }) => id !== memberId));
}
