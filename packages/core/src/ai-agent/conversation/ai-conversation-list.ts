import { type ConversationStatus, conversationStatusOf } from '../../conversation/list/conversation-list';
import type { NamedAgent } from '../../conversation/chat-agents';
import type { Conversation } from '../../conversation/conversation';
import { conversationSortComparator } from '../../conversation/list/conversation-order';
import { getDisplayTitle } from '../../conversation/display-title';

export interface ChatAddress {
  /** Whether the current address is still that of the conversation. */
  stillNames(conversationId: string): boolean;
  goToList(): void;
}

/** The result of looking for the conversation in the address. After "offline" the chat waits for a connection. */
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

/** A message that arrives in the open conversation on a visible screen is marked as read. Any other causes an alert. */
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

/** Goes back to the list if the conversation in the address does not exist and is still the open one. */
export function leaveMissingConversation(
  outcome: LookOutcome | null,
  conversationId: string,
  address: ChatAddress,
): void {
  if (outcome === 'missing' && address.stillNames(conversationId)) address.goToList();
}
