/*
 * Assembles what an AI chat needs in the browser, starting from the general web chat parts.
 * Platform services are copied from the options, takeover notifications are created here, and the
 * model offer combines the query cache with the config.
 */
import type { QueryClient } from '@tanstack/react-query';
import { agentsForConversation } from '@velmora/core/conversation/chat-agents';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { browserNotificationEnvironment } from '@velmora/core/web/notification/notification-environment';
import { createTakeoverNotifications } from '@velmora/core/web/notification/takeover-notifications';
import { agentDirectoryKey } from '@velmora/hooks/ai-agent/agent-directory/agent-directory-query';
import type { AiChatParts } from '@velmora/hooks/ai-agent/chat/ai-chat-parts';
import type { AiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { createWebChatParts, type WebChatOptions } from '../../conversation/start/web-chat-parts';

export interface WebAiChatOptions
  extends
    WebChatOptions,
    Pick<
      AiChatParts,
      | 'localMemory'
      | 'app'
      | 'openAddress'
      | 'thisComputer'
      | 'folderPicking'
      | 'soundPlaying'
      | 'currentTimeZone'
    > {
  /**
   * Must be the client that holds the agent directory, since `modelOffer` reads its cache directly
   * and starts no request.
   */
  queryClient: QueryClient;
  offeredAgentsOf?: AiChatApp['offeredAgentsOf'];
}

export function createWebAiChatParts(options: WebAiChatOptions): AiChatParts {
  const { config, permission, queryClient, offeredAgentsOf = agentsForConversation } = options;
  const takeovers = createTakeoverNotifications(
    browserNotificationEnvironment(options.bringToFront, options.alertsHere),
    permission,
  );

  // Entries after the spread replace those of the same name from `createWebChatParts`; moving the
  // spread to the end would undo them.
  return {
    ...createWebChatParts(options),
    localMemory: options.localMemory,
    app: options.app ?? 'ai-agent',
    thisComputer: options.thisComputer,
    folderPicking: options.folderPicking,
    soundPlaying: options.soundPlaying,
    currentTimeZone: options.currentTimeZone,
    openAddress: options.openAddress,
    showTakeoverNotification: takeovers.show,
    // Evaluated at each call. With two agents in the config and three in the cached directory, the
    // three go through `offeredAgentsOf`; before the directory is cached, the two do.
    modelOffer: () => ({
      agents: offeredAgentsOf(
        queryClient.getQueryData<OfferedAgent[]>(agentDirectoryKey()) ?? config.agents ?? [],
      ),
      models: config.geminiModels ?? [],
      thinkingLevels: config.thinkingLevels ?? [],
      allThinkingLevels: config.allThinkingLevels,
    }),
  };
}
