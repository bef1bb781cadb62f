import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createContext, useContext } from 'react';

export interface ConversationAppValue {
  config: ChatConfig;
  /** Null until the local database is open. The frame is shown before that. */
  localChatStore: LocalChatReader | null;
}

export const ConversationAppContext = createContext<ConversationAppValue | null>(null);

export function useConversationApp(): ConversationAppValue {
  const app = useContext(ConversationAppContext);
  if (!app) throw new Error('This part must be drawn inside the conversation app.');
  return app;
}
