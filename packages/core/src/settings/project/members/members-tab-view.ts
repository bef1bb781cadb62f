import { errorMessage } from '../../../http/failure-lines';
import type { ProjectInvitation } from '../joining/invitation-requests';
import type { JoinRequest } from '../joining/join-request-requests';
import { INVITATIONS_LOAD_FAILED, JOIN_REQUESTS_LOAD_FAILED } from '../joining/joining-words';
import type { ProjectMember, ProjectMembersAnswer, RoleReference } from './member-requests';
import { MEMBERS_READ_FAILED } from './member-words';

export const MEMBER_SUB_TAB_WORDS = { members: '成員', requests: '申請中', invitations: '邀請中' };
export const MEMBER_SUB_TABS_LABEL = '成員與申請';

export type MemberSubTab = keyof typeof MEMBER_SUB_TAB_WORDS;

export const memberSubTabsOf = (canManage: boolean): { value: MemberSubTab; label: string }[] =>
  (canManage ? (['members', 'requests', 'invitations'] as const) : (['members'] as const)).map((value) => ({
    value,
    label: MEMBER_SUB_TAB_WORDS[value],
  }));

/** How a read stands. A failed one may still hold the answer of the read before it. */
export interface ListRead<Answer> {
  data: Answer | undefined;
  error: unknown;
}

export type MembersTabView =
  | { state: 'loading' }
  | { state: 'failed'; error: string }
  | {
      state: 'shown';
      members: ProjectMember[];
      assignableRoles: RoleReference[];
      canManage: boolean;
      subTabs: ReturnType<typeof memberSubTabsOf>;
      joinRequests: JoinRequest[];
      invitations: ProjectInvitation[];
      /** Each is empty unless the last read of its list failed. */
      joinRequestsError: string;
      invitationsError: string;
    };

/** The 成員 tab waits for every list that the person may see. */
export function membersTabView(
  members: ListRead<ProjectMembersAnswer>,
  joinRequests: ListRead<JoinRequest[]>,
  invitations: ListRead<ProjectInvitation[]>,
): MembersTabView {
  if (!members.data)
    return members.error
      ? { state: 'failed', error: errorMessage(members.error, MEMBERS_READ_FAILED) }
      : { state: 'loading' };

  const { data, assignable_roles: assignableRoles, can_manage: canManage } = members.data;
  if (canManage && [joinRequests, invitations].some((read) => !read.data && !read.error))
    return { state: 'loading' };
  return {
    state: 'shown',
    members: data,
    assignableRoles,
    canManage,
    subTabs: memberSubTabsOf(canManage),
    joinRequests: joinRequests.data ?? [],
    invitations: invitations.data ?? [],
    joinRequestsError: errorOf(joinRequests, JOIN_REQUESTS_LOAD_FAILED),
    invitationsError: errorOf(invitations, INVITATIONS_LOAD_FAILED),
  };
}

const errorOf = ({ error }: ListRead<unknown>, fallback: string) =>
  error ? errorMessage(error, fallback) : '';
