import type { Conversation, Employee } from './conversation';
import { peopleOf, workflowMembersOf } from './participants';

export function channelMemberIds(conversation: Conversation): string[] {
  return peopleOf(conversation).map((person) => person.participant_id);
}

/** Always holds the maker. If the maker was no admin any more, the next save of the group makes them one again. */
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

/** Null leaves the group named after its people. */
export function channelTitleToSave(title: string): string | null {
  return title.trim() || null;
}

export function maySaveChannel(memberIds: readonly string[], adminIds: readonly string[]): boolean {
  return memberIds.length > 0 && adminIds.length > 0;
}

/** An admin cannot be unticked. */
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

/** The order does not count. */
export function sameIds(first: readonly string[], second: readonly string[]): boolean {
  return first.every((id) => second.includes(id)) && second.every((id) => first.includes(id));
}
