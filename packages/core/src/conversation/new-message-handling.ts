import type { Conversation } from './conversation';
import type { Message } from './message';

export interface ChatScreen {
  screenVisible: boolean;
  openConversationId: string | null | undefined;
  openThreadParentId?: string | null;
}

/**
 * `markRead` and `alert` can both be true: a reply in a thread that is not open, in the open conversation, is marked as
 * read and also causes a notification.
 */
export function newChatMessageHandling(
  message: Pick<Message, 'conversation_id' | 'parent_id'>,
  { screenVisible, openConversationId, openThreadParentId }: ChatScreen,
): { markRead: boolean; alert: boolean } {
  const onScreen = screenVisible && message.conversation_id === openConversationId;
  const inAnotherThread = Boolean(message.parent_id) && message.parent_id !== openThreadParentId;
  return { markRead: onScreen, alert: !onScreen || inAnotherThread };
}

/** The conversation that opens when a notification is clicked. */
export function alertedChatConversation(
  conversations: readonly Conversation[],
  conversationId: string,
): Conversation | null {
  return conversations.find((conversation) => conversation.id === conversationId) ?? null;
}

/** The first message of the thread that opens when the notification of a reply is clicked. */
export function alertedThreadParent(
  messages: readonly Message[],
  reply: Pick<Message, 'parent_id'>,
): Message | null {
  return messages.find((message) => message.id === reply.parent_id) ?? null;
}
