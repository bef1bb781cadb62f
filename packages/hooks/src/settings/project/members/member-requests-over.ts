/*
 * Binds the requests that read a member's items and remove a member to one HTTP client, so that
 * the stores can work with a small interface and need not know the client.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  type MemberRemovalAnswer,
  type OwnedWorkCount,
  readOwnedWork,
  removeMember,
} from '@velmora/core/settings/project/members/member-requests';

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

  removeMember: (...asked) => removeMember(http, ...asked),
});
