import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import {
  type MemberRemovalAnswer,
  type OwnedWorkCount,
  readMembers,
  readOwnedWork,
  removeMember,
} from '@velmora/core/settings/project/members/member-requests';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';

export interface MemberRequests {
  readOwnedWork(projectId: string, memberId: string): Promise<OwnedWorkCount[]>;
  removeMember(
    projectId: string,
    memberId: string,
    receiverId?: string,
    deleteStrandedViews?: boolean,
  ): Promise<MemberRemovalAnswer>;
}

export const memberRequestsOver = (http: Pick<HttpClient, 'json'>): MemberRequests => ({
  readOwnedWork: (...asked) => readOwnedWork(http, ...asked),

  async removeMember(projectId, memberId, ...how) {
    try {
      return await removeMember(http, projectId, memberId, ...how);
    } catch (error) {
      let answer: MemberRemovalAnswer | null = null;
      const isGone = async () => (answer = await answerIfGone(http, projectId, memberId)) !== null;
      if (!(await isDoneAfterAll(error, isGone))) throw error;
      return answer!;
    }
  },
});

async function answerIfGone(
  http: Pick<HttpClient, 'json'>,
  projectId: string,
  memberId: string,
): Promise<MemberRemovalAnswer | null> {
  try {
    const { data } = await readMembers(http, projectId);
    return data.some(({ id }) => id === memberId) ? null : { left_self: false };
  } catch (error) {
    // The site answers 404 to whoever is no longer in the project.
    return failureOf(error)?.status === 404 ? { left_self: true } : null;
  }
}
