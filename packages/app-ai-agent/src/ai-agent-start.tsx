import { AiChatProvider } from '@velmora/app-shared/ai-agent/start/ai-chat-provider';
import { createPageAiAgentChatStartup } from '@velmora/app-shared/ai-agent/start/page-ai-agent-chat-startup';
import { ChatAppStart } from '@velmora/app-shared/conversation/start/chat-app-start';
import type { AiAgentPage } from '@velmora/core/ai-agent/ai-agent-address';
import { AiAgentChatStartupContext } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { AI_AGENT_CHAT_APP } from './ai-agent-chat-app';
import { AiAgentFrame } from './frame/ai-agent-frame';

/** The startup of the page keeps the chat store, so that a reply continues while the person uses another app. */
const startupOf = oncePerPage((page) => createPageAiAgentChatStartup({ page }));

/** Reads the chat's config, shows the frame, and opens the local database meanwhile. */
export function AiAgentStart({ page }: { page: AiAgentPage }) {
  const startup = startupOf(usePageServices());
  const { quickStart } = useWorkspacePage();

  return (
    <AiAgentChatStartupContext value={startup}>
      <ChatAppStart
        knownConfig={() => {
          const known = startup.knownConfig();
          return known && { ...known, ...quickStart.take() };
        }}
        readConfig={() => startup.loadConfig(quickStart.take())}
        openLocalChatStore={startup.openLocalChatStore}
        connectLocalChatStore={startup.connectLocalChatStore}
        readFailedLog="Failed to initialize AI app:"
        connectFailedLog="[ai-app] The local database could not connect:"
      >
        {(config, localChatStore) => (
          <AiChatProvider app={AI_AGENT_CHAT_APP} config={config} localChatStore={localChatStore}>
            <AiAgentFrame page={page} />
          </AiChatProvider>
        )}
      </ChatAppStart>
    </AiAgentChatStartupContext>
  );
}
