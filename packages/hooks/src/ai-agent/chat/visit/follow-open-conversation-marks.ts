import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

const MARKS = ['is_starred', 'visibility'] as const;

/**
 * Shows a star or a public share that was set in another window on the open conversation. Only a mark that has
 * changed on the synced row is taken: an unchanged one may be older than what this page has just saved.
 */
export function followOpenConversationMarks(chat: AiChatStore, list: AiConversationListStore): () => void {
  return list.subscribe(({ conversations }, before) => {
    const { activeConversation: open, setActiveConversation } = chat.getState();
    const row = conversations.find(({ id }) => id === open?.id);
    if (!open || !row) return;

    const rowBefore = before.conversations.find(({ id }) => id === open.id);
    const changed = MARKS.filter((mark) => row[mark] !== rowBefore?.[mark] && row[mark] !== open[mark]);
    if (changed.length > 0)
      setActiveConversation({ ...open, ...Object.fromEntries(changed.map((mark) => [mark, row[mark]])) });
  });
}
