/*
 * Sends the changes of a conversation to the site and then copies the saved title and participants
 * into the chat store. If the request fails, the rejection reaches the caller and the store stays
 * as it was.
 */
import {
  updateConversation,
  type ChannelChanges,
} from '@velmora/core/conversation/requests/conversation-requests';
import { chatOf } from '@velmora/core/conversation/requests/conversation-shapes';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

/** `conversationId` is an argument, because another conversation may have been opened behind the dialog. */
export async function saveChannel(
  { http }: Pick<ChatParts, 'http'>,
  chat: ConversationChatStore,
  conversationId: string,
  readChanges: () => Promise<ChannelChanges>,
): Promise<void> {
  const saved = await updateConversation(http, conversationId, readChanges);
  const { activeConversation: open, setActiveConversation } = chat.getState();
  // Read after the request, so a conversation opened meanwhile is not overwritten.
  if (open?.id !== saved.id) return;
  const { title, participants } = chatOf(saved, open);
  setActiveConversation({ ...open, title, participants });
}
