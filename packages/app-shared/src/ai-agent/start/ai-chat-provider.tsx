import {
  type AiAgentChatEnvironment,
  AiAgentChatEnvironmentContext,
} from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-environment';
import { type AiChatApp, AiChatAppContext } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { type ReactNode, useMemo } from 'react';

export interface AiChatProviderProps extends AiAgentChatEnvironment {
  app: AiChatApp;
  children: ReactNode;
}

/** Must be placed between `ChatAppStart` and the app's frame, because the hooks of the frame read both contexts. */
export function AiChatProvider({ app, config, localChatStore, children }: AiChatProviderProps) {
  const environment = useMemo(() => ({ config, localChatStore }), [config, localChatStore]);
  return (
    <AiAgentChatEnvironmentContext value={environment}>
      <AiChatAppContext value={app}>{children}</AiChatAppContext>
    </AiAgentChatEnvironmentContext>
  );
}
