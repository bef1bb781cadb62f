import type { Conversation } from '@velmora/core/conversation/conversation';

export interface MarkReadWhileVisibleParts {
  list: {
    subscribe(
      listener: (
        now: { conversations: readonly Conversation[] },
        before: { conversations: readonly Conversation[] },
      ) => void,
    ): () => void;
  };
  openId(): string | null | undefined;
  isVisible(): boolean;
  markRead(conversationId: string): void;
}

export interface MarkReadWhileVisible {
  /** Called when a new message arrives in the open conversation while the page is visible. */
  seen(conversationId: string, messageTime: string): void;
  stop(): void;
}

/**
 * Marks the open conversation as read when new messages arrive. Some are not reported as new, such as the first ones in
 * an empty table, or one that syncs after a newer one. So the unread count of the conversation is checked too.
 */
export function markReadWhileVisible({
  list,
  openId,
  isVisible,
  markRead,
}: MarkReadWhileVisibleParts): MarkReadWhileVisible {
  /** Both a message and the unread count may ask for the same mark, but one request is enough. */
  let lastMarked: string | null = null;

  const seen = (conversationId: string, messageTime: string | null) => {
    const mark = `${conversationId} ${messageTime}`;
    if (mark === lastMarked) return;
    lastMarked = mark;
    markRead(conversationId);
  };

  const stop = list.subscribe((now, before) => {
    const isOpen = ({ id }: Conversation) => id === openId();
    const row = now.conversations.find(isOpen);
    const countBefore = before.conversations.find(isOpen)?.unread_count ?? 0;
    if (row && row.unread_count > countBefore && isVisible()) seen(row.id, row.last_message_at);
  });
  return { seen, stop };
}
