import { useQueryClient } from '@tanstack/react-query';
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { useOfferedAgents } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { useAiAgentChatEnvironment } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-environment';
import { useAiAgentChatStartup } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { useAiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { useAiChatSession } from '@velmora/hooks/ai-agent/chat/visit/use-ai-chat-session';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import {
  useLocalMemory,
  useOptionalCurrentTimeZone,
  useOptionalFolderPicking,
  useOptionalSoundPlaying,
  useOptionalThisComputer,
  useSitePages,
} from '@velmora/hooks/platform/platform-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useState } from 'react';
import { useAiChatPage } from '../address/use-ai-chat-page';
import { pageAiChat } from './page-ai-chat';
import { createWebAiChatEnvironment } from './web-ai-chat-environment';

/** Opens the page's AI chat for as long as the caller is mounted. Pass `stores` to the `AiChatContext`. */
export function usePageAiChat({ app = 'ai-agent' }: { app?: AiChatAppName } = {}): {
  stores: AiChatStores;
  entry: AiChatEntry;
} {
  const startup = useAiAgentChatStartup();
  const { config, localChatStore } = useAiAgentChatEnvironment();
  const parts = {
    ...startup.notifications,
    config,
    app,
    http: useHttpClient(),
    sitePages: useSitePages(),
    localMemory: useLocalMemory(),
    queryClient: useQueryClient(),
    offeredAgentsOf: useAiChatApp().offeredAgentsOf,
    thisComputer: useOptionalThisComputer(),
    folderPicking: useOptionalFolderPicking(),
    soundPlaying: useOptionalSoundPlaying(),
    currentTimeZone: useOptionalCurrentTimeZone(),
  };
  const { waitingQuestions } = usePageServices();
  const [{ environment, chat }] = useState(() =>
    pageAiChat(startup, waitingQuestions, () => createWebAiChatEnvironment(parts)),
  );

  const conversationId = useAiChatPage()?.conversationId ?? null;
  const opening = { offeredAgents: useOfferedAgents(), quickStart: config };
  const { session, entry } = useAiChatSession(
    environment,
    chat,
    localChatStore,
    conversationId,
    opening,
    startup.sessionWatches,
    app,
  );

  const [stores] = useState(() => ({ environment, chat, ...session.stores }));
  return { stores, entry };
}
