import { isLateOwnMark } from '../../../chat/own-marks';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

const MARKS = ['is_starred', 'visibility'] as const;

/**
 * Updates the open conversation when another window has changed its star or public share. Only marks that changed in
 * the synced row are applied, because the others may be older than what this page has just saved.
 */
export function followOpenConversationMarks(chat: AiChatStore, list: AiConversationListStore): () => void {
  return list.subscribe(({ conversations }, before) => {
    const { activeConversation: open, setActiveConversation } = chat.getState();
    const row = conversations.find(({ id }) => id === open?.id);
    if (!open || !row) return;

    const rowBefore = before.conversations.find(({ id }) => id === open.id);
    const changed = MARKS.filter(
      (mark) =>
        row[mark] !== rowBefore?.[mark] && !isLateOwnMark(chat, row, mark) && row[mark] !== open[mark],
    );
    if (changed.length > 0)
      setActiveConversation({ ...open, ...Object.fromEntries(changed.map((mark) => [mark, row[mark]])) });
  });
}
