import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

/** Closes the open conversation when it has been deleted elsewhere, instead of showing an empty chat. */
export function followOpenConversationEnd(chat: AiChatStore, list: AiConversationListStore): () => void {
  return list.subscribe((now, before) => {
    if (!now.isKnown || now.conversations === before.conversations) return;
    const isOpen = ({ id }: { id: string }) => id === chat.getState().activeConversation?.id;
    // The conversation was deleted only if its row existed before. The row of a new conversation has not synced yet, and
    // that of another person's conversation never does.
    if (before.conversations.some(isOpen) && !now.conversations.some(isOpen))
      chat.getState().clearActiveConversation();
  });
}
