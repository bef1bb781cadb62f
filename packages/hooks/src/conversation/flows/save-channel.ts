import {
  updateConversation,
  type ChannelChanges,
} from '@velmora/core/conversation/requests/conversation-requests';
import type { ChatEnvironment } from '../../chat/chat-environment';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

/**
 * Returns whether the site took the changes. The caller names the group, because another conversation may have
 * opened behind its dialog.
 */
export async function saveChannel(
  { http }: Pick<ChatEnvironment, 'http'>,
  chat: ConversationChatStore,
  conversationId: string,
  changes: ChannelChanges,
): Promise<boolean> {
  const saved = await updateConversation(http, conversationId, changes);
  if (!saved) return false;
  const { activeConversation: open, setActiveConversation } = chat.getState();
  if (open?.id === saved.id)
    setActiveConversation({ ...open, title: saved.title, participants: saved.participants });
  return true;
}
