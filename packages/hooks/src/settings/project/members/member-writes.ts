import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';
import { createOneAfterAnother } from '@velmora/core/one-after-another';
import { withMember } from '@velmora/core/settings/project/members/member-list';
import {
  type MemberRemovalAnswer,
  type ProjectMember,
  readMembers,
  type RolesOfMember,
  setMemberRoles,
} from '@velmora/core/settings/project/members/member-requests';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useMemo } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { usePageServices } from '../../../page/page-services-context';
import { memberRequestsOver } from './member-requests-over';
import { afterMemberRemoved, membersKey, updateRows } from './members-query';

export interface RolesToSet extends RolesOfMember {
  memberId: string;
  deleteStrandedViews?: boolean;
}

export interface MemberWrites {
  setRoles(roles: RolesToSet): Promise<void>;
  remove(memberId: string): Promise<MemberRemovalAnswer>;
  /** After a removal that a hand-over sent. */
  handedOver(memberId: string, answer: MemberRemovalAnswer): void;
}

export interface MemberWritesParts {
  http: Pick<HttpClient, 'json'>;
  cache: QueryClient;
  projectId: string;
  /** Each write of roles sends the whole list, so those of one member must not overtake each other. */
  inTurn?: ReturnType<typeof createOneAfterAnother<string>>;
}

export function createMemberWrites({
  http,
  cache,
  projectId,
  inTurn = createOneAfterAnother<string>(),
}: MemberWritesParts): MemberWrites {
  const handedOver: MemberWrites['handedOver'] = (memberId, answer) =>
    afterMemberRemoved(cache, projectId, memberId, answer);

  async function setRoles({ memberId, deleteStrandedViews, ...roles }: RolesToSet) {
    const show = (member: ProjectMember) =>
      updateRows(cache, projectId, (members) => withMember(members, member));
    try {
      show(await setMemberRoles(http, projectId, memberId, roles, deleteStrandedViews));
    } catch (error) {
      const isSet = async () => {
        const member = (await readMembers(http, projectId)).data.find(({ id }) => id === memberId);
        if (!member || !isAsAsked(member, roles)) return false;
        show(member);
        return true;
      };
      if (await isDoneAfterAll(error, isSet)) return;
      // The row goes back to the roles that the member really holds.
      await cache.invalidateQueries({ queryKey: membersKey(projectId) });
      throw error;
    }
  }

  return {
    setRoles: (roles) => inTurn(() => setRoles(roles), `${projectId}:${roles.memberId}`),
    async remove(memberId) {
      const answer = await memberRequestsOver(http).removeMember(projectId, memberId);
      handedOver(memberId, answer);
      return answer;
    },
    handedOver,
  };
}

const isAsAsked = ({ roles }: ProjectMember, { roleIds, changedId }: RolesOfMember) =>
  roles.some(({ id }) => id === changedId) === roleIds.includes(changedId);

/** Shared by all visits: a write of the last one may still be under way. */
const roleWritesInTurnOf = oncePerPage(() => createOneAfterAnother<string>());

export function useMemberWrites(projectId: string): MemberWrites {
  const http = useHttpClient();
  const cache = useQueryClient();
  const inTurn = roleWritesInTurnOf(usePageServices());
  return useMemo(
    () => createMemberWrites({ http, cache, projectId, inTurn }),
    [http, cache, projectId, inTurn],
  );
}
