import type { ConversationChatStore } from '@velmora/hooks/conversation/chat/conversation-chat-store';
import { useEffect } from 'react';

/** Messages that came while the window was hidden count as read when it shows again. */
export function useMarkReadOnReturn(chat: ConversationChatStore, ready: boolean): void {
  useEffect(() => {
    if (!ready) return;
    const markRead = () => {
      if (!document.hidden) void chat.getState().markOpenConversationRead();
    };
    document.addEventListener('visibilitychange', markRead);
    return () => document.removeEventListener('visibilitychange', markRead);
  }, [chat, ready]);
}
