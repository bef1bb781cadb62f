import { type Read } from '@velmora/core/async/read';
import { type MembersTabView, membersTabView } from '@velmora/core/settings/project/members/members-tab-view';
import { useInvitations } from '../joining/invitation-writes';
import { useJoinRequests } from '../joining/join-request-writes';
import { useMembers } from './members-query';

/** Whether the person may read the join requests and the invitations is only known from the response with the members. */
export function useMembersTab(projectId: string): Read<MembersTabView> {
  const members = useMembers(projectId);
  const canManage = members.data?.can_manage === true;
  return membersTabView(members, useJoinRequests(projectId, canManage), useInvitations(projectId, canManage));
}
