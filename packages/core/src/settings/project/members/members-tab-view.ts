import { READING, readOf, loadedRead, type Read } from '../../../async/read';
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

/** The state of a cached query. */
export interface ListQuery<Answer> {
  data: Answer | undefined;
  error: unknown;
  isFetching: boolean;
  /** Whether a read has ended, successfully or not. */
  isFetched: boolean;
  refetch?: () => unknown;
}

export interface MembersTabView {
  members: ProjectMember[];
  assignableRoles: RoleReference[];
  canManage: boolean;
  subTabs: ReturnType<typeof memberSubTabsOf>;
  joinRequests: Read<readonly JoinRequest[]>;
  invitations: Read<readonly ProjectInvitation[]>;
}

/**
 * The tab 成員 is shown once the members have been read, and each other list that the person may see has been read or
 * has failed. Later reads do not hide it again.
 */
export function membersTabView(
  members: ListQuery<ProjectMembersAnswer>,
  joinRequests: ListQuery<JoinRequest[]>,
  invitations: ListQuery<ProjectInvitation[]>,
): Read<MembersTabView> {
  const read = readOf(members, MEMBERS_READ_FAILED);
  if (read.state !== 'loaded') return read;
  const { data, assignable_roles: assignableRoles, can_manage: canManage } = read.value;
  if (canManage && !(joinRequests.isFetched && invitations.isFetched)) return READING;
  return loadedRead({
    members: data,
    assignableRoles,
    canManage,
    subTabs: memberSubTabsOf(canManage),
    joinRequests: readOf(joinRequests, JOIN_REQUESTS_LOAD_FAILED),
    invitations: readOf(invitations, INVITATIONS_LOAD_FAILED),
  });
}
