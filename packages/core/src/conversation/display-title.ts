/*
 * Chooses the text and the icon that stand for a conversation. A title that is set wins. Without
 * one, the type decides whether the text comes from the agent, the participants or the platform.
 * Both exported functions accept a missing conversation and then return a general value.
 */
import { getAgentDisplayName, type NamedAgent } from './chat-agents';
import type { Conversation, Participant } from './conversation';
import { getOtherParticipant, isOneOnOneConversation, peopleOf, peopleOtherThan } from './participants';
import { EXTERNAL_PLATFORMS, type ExternalPlatform } from './sender-types';

const UNNAMED_INTERNAL_CHAT = '內部對話';

export function getDisplayTitle(
  conversation: Conversation | null | undefined,
  agents: readonly NamedAgent[],
  currentUserId?: string | null,
): string {
  if (!conversation) return '選擇對話';
  if (conversation.title) return conversation.title;
  switch (conversation.type) {
    case 'ai':
      return getAgentDisplayName(conversation.custom_agent_id, agents);
    case 'internal':
      return internalTitle(conversation, currentUserId) || UNNAMED_INTERNAL_CHAT;
    case 'external':
      return `${conversation.external_platform?.toUpperCase() ?? '外部'} 客戶`;
    default:
      return '對話';
  }
}

export type ConversationTypeIcon = ExternalPlatform | 'external' | 'ai' | 'internal' | 'chat-bubble';

export function getConversationTypeIcon(
  conversation: Pick<Conversation, 'type' | 'external_platform'> | null | undefined,
): ConversationTypeIcon {
  switch (conversation?.type) {
    case 'external':
      // Searching the known platforms also narrows the type, and a missing or unknown platform
      // gets the general icon.
      return EXTERNAL_PLATFORMS.find((known) => known === conversation.external_platform) ?? 'external';
    case 'ai':
    case 'internal':
      return conversation.type;
    default:
      return 'chat-bubble';
  }
}

function internalTitle(conversation: Conversation, userId: string | null | undefined): string | undefined {
  // If this finds no name, the caller's `||` supplies the fallback. The lists of names below are
  // not tried.
  if (userId && isOneOnOneConversation(conversation)) return getOtherParticipant(conversation, userId)?.name;
  return firstNames(peopleOtherThan(conversation, userId)) || firstNames(peopleOf(conversation));
}

function firstNames(people: Participant[]): string {
  // Empty names go before the cut, so they take none of the three places: '', A, B, C, D gives "A,
  // B, C".
  return people
    .map(({ participant }) => participant.name)
    .filter(Boolean)
    .slice(0, 3)
    .join(', ');
}
