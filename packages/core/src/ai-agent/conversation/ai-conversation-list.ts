import { type ConversationStatus, conversationStatusOf } from '../../conversation/list/conversation-list';
import type { NamedAgent } from '../../conversation/chat-agents';
import type { Conversation } from '../../conversation/conversation';
import { conversationSortComparator } from '../../conversation/list/conversation-order';
import { getDisplayTitle } from '../../conversation/display-title';

/** How the search for an addressed conversation ended. After "offline" the chat waits for a connection. */
export type LookOutcome = 'opened' | 'draft' | 'offline' | 'missing';

export function listedAiConversations(
  all: readonly Conversation[],
  status: ConversationStatus,
  search: string,
  agents: readonly NamedAgent[],
): Conversation[] {
  const words = search.trim().toLowerCase();
  return all
    .filter(
      (each) =>
        conversationStatusOf(each) === status && getDisplayTitle(each, agents).toLowerCase().includes(words),
    )
    .sort(conversationSortComparator);
}

/** A message that arrives under the person's eyes is read; any other is worth an alert. */
export function newAiMessageHandling(
  message: { conversation_id: string },
  { screenVisible, openConversationId }: { screenVisible: boolean; openConversationId: string | null },
): 'mark-read' | 'alert' {
  return screenVisible && message.conversation_id === openConversationId ? 'mark-read' : 'alert';
}

export function alertedConversation(
  conversations: readonly Conversation[],
  status: ConversationStatus,
  conversationId: string,
): Conversation | null {
  return (
    conversations.find((each) => each.id === conversationId && conversationStatusOf(each) === status) ?? null
  );
}

/** Leaves the address of a conversation that does not exist, unless the person has moved on already. */
export function toTheListIfMissing(
  ended: LookOutcome | null,
  conversationId: string,
  moves: { stillAddressed(conversationId: string): boolean; toList(): void },
): void {
  if (ended === 'missing' && moves.stillAddressed(conversationId)) moves.toList();
}
