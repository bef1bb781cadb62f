import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

/** Closes the open conversation once it has been deleted elsewhere, in place of showing an empty chat. */
export function followOpenConversationEnd(chat: AiChatStore, list: AiConversationListStore): () => void {
  return list.subscribe((now, before) => {
    if (!now.isKnown || now.conversations === before.conversations) return;
    const isOpen = ({ id }: { id: string }) => id === chat.getState().activeConversation?.id;
    // A new conversation is open before its row has come, and that of another person never has one.
    if (before.conversations.some(isOpen) && !now.conversations.some(isOpen))
      chat.getState().clearActiveConversation();
  });
}
