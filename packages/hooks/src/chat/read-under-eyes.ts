import type { Conversation } from '@velmora/core/conversation/conversation';

export interface ReadUnderEyesParts {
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

export interface ReadUnderEyes {
  /** A new message came into the open conversation, on a visible screen. */
  seen(conversationId: string, messageTime: string): void;
  stop(): void;
}

/**
 * Marks the open conversation read as its messages come. Those that first fill an empty table, and one that syncs a
 * minute after a newer one, are never told as new. The unread count of the conversation's row rises for these too.
 */
export function readUnderEyes({ list, openId, isVisible, markRead }: ReadUnderEyesParts): ReadUnderEyes {
  /** A message and its conversation's count both ask for the mark. One request is enough. */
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
