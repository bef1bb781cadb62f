import { onceDialogsAreClosed } from '@velmora/core/web/leave/dialogs-of-page';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

/**
 * Closes the open conversation when it has been deleted elsewhere, instead of showing an empty chat. It waits until the
 * dialogs over it are closed.
 */
export function followOpenConversationEnd(chat: AiChatStore, list: AiConversationListStore): () => void {
  let stopWaiting = () => {};
  const unsubscribe = list.subscribe((now, before) => {
    if (!now.isKnown || now.conversations === before.conversations) return;
    const openId = chat.getState().activeConversation?.id;
    const isOpen = ({ id }: { id: string }) => id === openId;
    // The conversation was deleted only if its row existed before. The row of a new conversation has not synced yet,
    // and that of another person's conversation never does.
    if (!before.conversations.some(isOpen) || now.conversations.some(isOpen)) return;
    stopWaiting();
    stopWaiting = onceDialogsAreClosed(() => {
      if (chat.getState().activeConversation?.id === openId) chat.getState().clearActiveConversation();
    });
  });
  return () => {
    stopWaiting();
    unsubscribe();
  };
}
