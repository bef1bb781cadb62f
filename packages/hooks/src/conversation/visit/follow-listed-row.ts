import type { Conversation } from '@velmora/core/conversation/conversation';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import type { ConversationListStore } from './conversation-list-store';

/**
 * Keeps the open conversation in step with its synced row, and closes it when the row goes, as when somebody takes the
 * person out of the group. Returns the function that ends this.
 */
export function followListedRow(
  chat: ConversationChatStore,
  list: ConversationListStore,
  onGone: () => void,
): () => void {
  let taken: Conversation | undefined;
  const take = () => {
    taken = takeListedRow(chat, list.getState().conversations, taken);
  };

  const stops = [
    list.subscribe((now, before) => {
      if (now.conversations === before.conversations) return;
      const isOpen = ({ id }: Conversation) => id === chat.getState().activeConversation?.id;
      // A new conversation is open before its row has come.
      const isGone = now.isKnown && before.conversations.some(isOpen) && !now.conversations.some(isOpen);
      if (!isGone) return take();
      chat.getState().clearActiveConversation();
      onGone();
    }),
    chat.subscribe((now, before) => {
      if (now.activeConversation?.id === before.activeConversation?.id) return;
      taken = undefined;
      take();
    }),
  ];
  take();
  return () => stops.forEach((stop) => stop());
}

/**
 * Puts the list's row of the open conversation in place, and returns that row. Given the row that was taken last,
 * it takes only what the sync has changed since. The open conversation may already hold a star or a manager from a
 * response of the site, which a row that lags behind must not undo.
 */
export function takeListedRow(
  chat: ConversationChatStore,
  conversations: readonly Conversation[],
  takenLast?: Conversation,
): Conversation | undefined {
  const { activeConversation: open, setActiveConversation } = chat.getState();
  const row = conversations.find(({ id }) => id === open?.id);
  if (!open || !row || row === open || row === takenLast) return row;
  setActiveConversation(takenLast ? { ...open, ...changedFields(takenLast, row) } : row);
  return row;
}

function changedFields(before: Conversation, now: Conversation): Partial<Conversation> {
  const earlier = new Map(Object.entries(before));
  return Object.fromEntries(
    Object.entries(now).filter(([key, value]) => !holdsSameData(earlier.get(key), value)),
  );
}
