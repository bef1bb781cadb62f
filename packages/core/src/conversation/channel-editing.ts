import type { Conversation, Employee } from './conversation';
import { peopleOf, workflowMembersOf } from './participants';

export function channelMemberIds(conversation: Conversation): string[] {
  return peopleOf(conversation).map((person) => person.participant_id);
}

/** Always includes the creator, even if they are no longer an admin. The next save then makes them one again. */
export function channelAdminIds(conversation: Conversation): string[] {
  const admins = peopleOf(conversation).filter(({ role }) => role === 'admin');
  return [...new Set([conversation.creator_id, ...admins.map((admin) => admin.participant_id)])].filter(
    Boolean,
  );
}

export function channelWorkflowIds(conversation: Conversation): string[] {
  return workflowMembersOf(conversation).map((workflow) => workflow.participant_id);
}

export function channelAdminLabel(
  adminIds: readonly string[],
  employees: readonly Pick<Employee, 'id' | 'name'>[],
): string {
  return employees.find((employee) => employee.id === adminIds[0])?.name ?? '選擇管理員';
}

/** Null if the box is empty. The group is then named after its members. */
export function channelTitleToSave(title: string): string | null {
  return title.trim() || null;
}

export function maySaveChannel(memberIds: readonly string[], adminIds: readonly string[]): boolean {
  return memberIds.length > 0 && adminIds.length > 0;
}

/** An admin cannot be removed from the members. */
export function withParticipantToggled(
  memberIds: readonly string[],
  id: string,
  adminIds: readonly string[],
): string[] {
  return adminIds.includes(id) ? [...memberIds] : withIdToggled(memberIds, id);
}

export const withWorkflowToggled = withIdToggled;

export function withIdToggled(ids: readonly string[], id: string): string[] {
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];
}

/** Whether both lists have the same ids, in any order. */
export function sameIds(first: readonly string[], second: readonly string[]): boolean {
  return first.every((id) => second.includes(id)) && second.every((id) => first.includes(id));
}
