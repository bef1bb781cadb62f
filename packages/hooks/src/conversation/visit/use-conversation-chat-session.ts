import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { useEffect, useLayoutEffect, useState } from 'react';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import type { ConversationEntry } from '../flows/open-addressed-conversation';
import { createConversationChatSession, type ConversationChatSession } from './conversation-chat-session';

/**
 * Runs a visit while the caller is mounted and `reader` is set. Later changes of `conversationId` are ignored. `entry`
 * is null until that conversation was looked for.
 */
export function useConversationChatSession(
  parts: ChatParts,
  chat: ConversationChatStore,
  reader: LocalChatReader | null,
  conversationId: string | null,
): { session: ConversationChatSession; entry: ConversationEntry | null } {
  const [session] = useState(() => createConversationChatSession(parts, chat));
  const [enteredId] = useState(conversationId);
  const [entry, setEntry] = useState<ConversationEntry | null>(null);

  // Before the first paint, so that the conversation of the last visit is not visible for a moment.
  useLayoutEffect(() => {
    const { activeConversation, clearActiveConversation, closeLightbox } = chat.getState();
    if (activeConversation?.id !== enteredId) clearActiveConversation();
    closeLightbox();
    chat.setState({ isAway: false });
    return () => chat.setState({ isAway: true });
  }, [chat, enteredId]);

  useEffect(() => {
    if (!reader) return;
    let isCurrent = true;
    void session.start(reader, enteredId).then((outcome) => isCurrent && setEntry(outcome));
    return () => {
      isCurrent = false;
      session.dispose();
    };
  }, [session, reader, enteredId]);

  return { session, entry };
}
