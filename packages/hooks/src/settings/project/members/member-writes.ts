/*
 * Saves role changes and removals of members and keeps the cached member list in step with them. A
 * saved role change replaces the row with the one from the response, while a failed one makes the
 * list be read again. A removal reaches the cache through `handedOver`, which is also offered
 * separately for removals that were sent by the transfer.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { byName, withSavedRow } from '@velmora/core/ai-agent/settings/lists/list-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  type MemberRemovalAnswer,
  type ProjectMember,
  type RolesOfMember,
  setMemberRoles,
} from '@velmora/core/settings/project/members/member-requests';
import { useMemo } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { rereadIfUnsure } from '../../../http/reread-if-unsure';
import { rereadProject } from '../reread-if-missing';
import { memberRequestsOver } from './member-requests-over';
import { afterMemberRemoved, membersKey, changeCachedMembers } from './members-query';

export interface RolesToSet extends RolesOfMember {
  memberId: string;
  deleteStrandedViews?: boolean;
}

export interface MemberWrites {
  setRoles(roles: RolesToSet): Promise<void>;
  remove(memberId: string): Promise<MemberRemovalAnswer>;
  /** Called after a removal that has transferred the member's items. */
  handedOver(memberId: string, answer: MemberRemovalAnswer): void;
}

export interface MemberWritesParts {
  http: Pick<HttpClient, 'json'>;
  cache: QueryClient;
  projectId: string;
}

export function createMemberWrites({ http, cache, projectId }: MemberWritesParts): MemberWrites {
  const handedOver: MemberWrites['handedOver'] = (memberId, answer) =>
    afterMemberRemoved(cache, projectId, memberId, answer);

  // `deleteStrandedViews` and the id are split off because they are separate arguments of the
  // request; only the remaining fields describe the roles.
  async function setRoles({ memberId, deleteStrandedViews, ...roles }: RolesToSet) {
    const show = (member: ProjectMember) =>
      changeCachedMembers(cache, projectId, (members) => withSavedRow(members, member, byName));
    try {
      const member = await setMemberRoles(http, projectId, memberId, roles, deleteStrandedViews);
      show(member);
      // The person's own roles decide what they may do on these pages.
      if (member.is_self) rereadProject(cache, projectId);
    } catch (error) {
      // Reads the members again, so that the row shows the roles that the member really has.
      await cache.invalidateQueries({ queryKey: membersKey(projectId) });
      // Thrown again so that the caller still learns of the refusal. Because the reread is awaited
      // first, the cache has been refreshed, if that was possible, by the time the caller handles
      // the error.
      throw error;
    }
  }

  return {
    setRoles,
    async remove(memberId) {
      // If this throws, `handedOver` is not reached and the row stays in the list.
      const answer = await rereadIfUnsure(cache, memberRequestsOver(http).removeMember(projectId, memberId));
      handedOver(memberId, answer);
      return answer;
    },
    handedOver,
  };
}

export function useMemberWrites(projectId: string): MemberWrites {
  const http = useHttpClient();
  const cache = useQueryClient();
  return useMemo(() => createMemberWrites({ http, cache, projectId }), [http, cache, projectId]);
}
