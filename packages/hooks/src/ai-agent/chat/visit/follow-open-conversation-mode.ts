import { isTaskConversation, openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

/**
 * Makes the open conversation a Task Conversation when its synced row is one. The opposite never happens: a row that is
 * still a chat is only older than the switch made on this page.
 */
export function followOpenConversationMode(chat: AiChatStore, list: AiConversationListStore): () => void {
  const check = () => {
    const { activeConversation: open, setActiveConversation } = chat.getState();
    const row = openConversationRow(open, list.getState().conversations);
    if (isTaskConversation(row) && !isTaskConversation(open)) setActiveConversation(row);
  };

  const unsubscribeList = list.subscribe(check);
  const unsubscribeChat = chat.subscribe((state, before) => {
    if (state.activeConversation !== before.activeConversation) check();
  });
  check();

  return () => {
    unsubscribeList();
    unsubscribeChat();
  };
}
