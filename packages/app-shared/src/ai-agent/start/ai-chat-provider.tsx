import {
  type AiChatStartData,
  AiChatStartDataContext,
} from '@velmora/hooks/ai-agent/chat/page/ai-chat-start-data';
import { type AiChatApp, AiChatAppContext } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { type ReactNode, useMemo } from 'react';

export interface AiChatProviderProps extends AiChatStartData {
  app: AiChatApp;
  children: ReactNode;
}

/** Must be placed between `ChatAppStart` and the app's frame, because the hooks of the frame read both contexts. */
export function AiChatProvider({ app, config, localChatStore, children }: AiChatProviderProps) {
  const startData = useMemo(() => ({ config, localChatStore }), [config, localChatStore]);
  return (
    <AiChatStartDataContext value={startData}>
      <AiChatAppContext value={app}>{children}</AiChatAppContext>
    </AiChatStartDataContext>
  );
}
