import type { Conversation } from '@velmora/core/conversation/conversation';
import { onceDialogsAreClosed } from '@velmora/core/web/leave/dialogs-of-page';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { isLateOwnMark } from '../../chat/own-marks';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import type { ConversationListStore } from './conversation-list-store';

/**
 * Updates the open conversation when its row syncs, and closes it when the row disappears, for example if the person
 * was removed from the group. It waits until the dialogs over it are closed. Returns the function that stops it.
 */
export function followListedRow(
  chat: ConversationChatStore,
  list: ConversationListStore,
  onGone: () => void,
): () => void {
  /** The last row of the open conversation. Undefined if it has never been in the list, because it is new. */
  let appliedRow: Conversation | undefined;
  let stopWaiting = () => {};
  const applyRow = () => {
    appliedRow = applyListedRow(chat, list.getState().conversations, appliedRow) ?? appliedRow;
  };

  const stops = [
    list.subscribe((now, before) => {
      if (now.conversations === before.conversations && now.isKnown === before.isKnown) return;
      const { activeConversation } = chat.getState();
      const isListed = now.conversations.some(({ id }) => id === activeConversation?.id);
      if (isListed || !now.isKnown || !appliedRow) return applyRow();
      stopWaiting();
      stopWaiting = onceDialogsAreClosed(() => {
        if (chat.getState().activeConversation?.id !== activeConversation?.id) return;
        chat.getState().clearActiveConversation();
        onGone();
      });
    }),
    chat.subscribe((now, before) => {
      if (now.activeConversation?.id === before.activeConversation?.id) return;
      appliedRow = undefined;
      applyRow();
    }),
  ];
  applyRow();
  return () => {
    stopWaiting();
    stops.forEach((stop) => stop());
  };
}

/**
 * Updates the open conversation from its row in the list, and returns that row. If `lastApplied` is the row of the last
 * call, only values that have changed since then are applied. The open conversation may have a star or a manager from a
 * response of the site, which an older row must not revert.
 */
export function applyListedRow(
  chat: ConversationChatStore,
  conversations: readonly Conversation[],
  lastApplied?: Conversation,
): Conversation | undefined {
  const { activeConversation: open, setActiveConversation } = chat.getState();
  const row = conversations.find(({ id }) => id === open?.id);
  if (!open || !row || row === open || row === lastApplied) return row;
  const changed = lastApplied && changedFields(lastApplied, row);
  if (changed && 'is_starred' in changed && isLateOwnMark(chat, row, 'is_starred')) delete changed.is_starred;
  setActiveConversation(changed ? { ...open, ...changed } : row);
  return row;
}

function changedFields(before: Conversation, now: Conversation): Partial<Conversation> {
  const earlier = new Map(Object.entries(before));
  return Object.fromEntries(
    Object.entries(now).filter(([key, value]) => !holdsSameData(earlier.get(key), value)),
  );
}
