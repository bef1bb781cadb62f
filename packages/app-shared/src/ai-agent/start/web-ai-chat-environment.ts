/*
 * Builds the AI chat's environment on top of the general web chat environment, adding platform
 * services, takeover notifications and the offer of agents and models. The offer is worked out
 * when asked for, so it follows the query cache.
 */
import type { QueryClient } from '@tanstack/react-query';
import { agentsForConversation } from '@velmora/core/conversation/chat-agents';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { browserNotificationEnvironment } from '@velmora/core/web/notification/notification-environment';
import { createTakeoverNotifications } from '@velmora/core/web/notification/takeover-notifications';
import { agentDirectoryKey } from '@velmora/hooks/ai-agent/agent-directory/agent-directory-query';
import type { AiChatEnvironment } from '@velmora/hooks/ai-agent/chat/ai-chat-environment';
import type { AiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import {
  createWebChatEnvironment,
  type WebChatEnvironmentParts,
} from '../../conversation/start/web-chat-environment';

export interface WebAiChatEnvironmentParts
  extends
    WebChatEnvironmentParts,
    Pick<
      AiChatEnvironment,
      | 'localMemory'
      | 'app'
      | 'openAddress'
      | 'thisComputer'
      | 'folderPicking'
      | 'soundPlaying'
      | 'currentTimeZone'
    > {
  queryClient: QueryClient;
  offeredAgentsOf?: AiChatApp['offeredAgentsOf'];
}

export function createWebAiChatEnvironment(parts: WebAiChatEnvironmentParts): AiChatEnvironment {
  // Without a filter from the app, `agentsForConversation` decides which agents are offered.
  const { config, permission, queryClient, offeredAgentsOf = agentsForConversation } = parts;
  const takeovers = createTakeoverNotifications(
    browserNotificationEnvironment(parts.bringToFront, parts.alertsHere),
    permission,
  );

  // The general environment is spread first, so that the entries below win where both define a
  // key.
  return {
    ...createWebChatEnvironment(parts),
    localMemory: parts.localMemory,
    app: parts.app ?? 'ai-agent',
    thisComputer: parts.thisComputer,
    folderPicking: parts.folderPicking,
    soundPlaying: parts.soundPlaying,
    currentTimeZone: parts.currentTimeZone,
    openAddress: parts.openAddress,
    showTakeoverNotification: takeovers.show,
    // A function, so that a directory cached after this point is still used. Only a missing
    // directory falls back to the config: a cached empty list stays empty, because `??` passes
    // over null and undefined alone.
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
