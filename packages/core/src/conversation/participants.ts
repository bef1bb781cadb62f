import type { Conversation, Participant, ParticipantProfile } from './conversation';
import { USER_PARTICIPANT_TYPE } from './sender-types';

type Chat = Conversation | null | undefined;

/** Admins first, then members, each in the order in which they joined. */
export function peopleOf(conversation: Chat): Participant[] {
  const people = conversation?.participants.filter(isPerson) ?? [];
  return [...people.filter(({ role }) => role === 'admin'), ...people.filter(({ role }) => role !== 'admin')];
}

/** A group has no other members than people and workflows. */
export function workflowMembersOf(conversation: Chat): Participant[] {
  return conversation?.participants.filter((participant) => !isPerson(participant)) ?? [];
}

export function peopleOtherThan(conversation: Chat, userId: string | null | undefined): Participant[] {
  return peopleOf(conversation).filter((person) => !userId || person.participant_id !== userId);
}

export function getOtherParticipant(
  conversation: Chat,
  currentUserId: string | null | undefined,
): ParticipantProfile | null {
  if (!isOneOnOneConversation(conversation)) return null;
  return peopleOtherThan(conversation, currentUserId)[0]?.participant ?? null;
}

export function getGroupAvatarParticipants(
  conversation: Chat,
  currentUserId: string | null | undefined,
  max = 3,
): Pick<ParticipantProfile, 'name' | 'avatarUrl'>[] {
  return peopleOtherThan(conversation, currentUserId)
    .slice(0, max)
    .map(({ participant: { name, avatarUrl } }) => ({ name, avatarUrl }));
}

/** Only true if the chat was created as a group, however many members it has. */
export function isGroupChat(conversation: Chat): boolean {
  return conversation?.type === 'internal' && conversation.is_group === true;
}

/**
 * Whether this is a chat between two people. Customer chats are shared by several employees, and AI conversations have
 * only one person.
 */
export function isOneOnOneConversation(conversation: Chat): boolean {
  return conversation?.type === 'internal' && conversation.is_group !== true;
}

export const isOneOnOneInternal = isOneOnOneConversation;

/** The creator may always edit the group, even without the role of an admin. */
export function isConversationAdmin(conversation: Chat, userId: string | null | undefined): boolean {
  if (!conversation || !userId) return false;
  return (
    conversation.creator_id === userId ||
    peopleOf(conversation).some((person) => person.role === 'admin' && person.participant_id === userId)
  );
}

const isPerson = ({ participant_type: type }: Participant) => type === USER_PARTICIPANT_TYPE;
