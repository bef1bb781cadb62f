import { AiChatProvider } from '@velmora/app-shared/ai-agent/start/ai-chat-provider';
import { createPageAiAgentChatStartup } from '@velmora/app-shared/ai-agent/start/page-ai-agent-chat-startup';
import { ChatAppStart } from '@velmora/app-shared/conversation/start/chat-app-start';
import { AiAgentChatStartupContext } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { CODING_CHAT_APP } from './coding-chat-app';
import { CodingFrame } from './coding-frame';

/** A start of its own, so this app's open conversation, draft and picks never touch the AI agent's. */
const startupOf = oncePerPage((page) => createPageAiAgentChatStartup({ page }));

export function CodingStart() {
  const startup = startupOf(usePageServices());

  return (
    <AiAgentChatStartupContext value={startup}>
      <ChatAppStart
        // Without `quickStart`, which can be taken only once and is left for the AI agent app.
        readConfig={() => startup.loadConfig({})}
        openLocalChatStore={startup.openLocalChatStore}
        connectLocalChatStore={startup.connectLocalChatStore}
        readFailedLog="Failed to initialize the Coding App:"
        connectFailedLog="[coding-app] PowerSync background connect failed:"
      >
        {(config, localChatStore) => (
          <AiChatProvider app={CODING_CHAT_APP} config={config} localChatStore={localChatStore}>
            <CodingFrame />
          </AiChatProvider>
        )}
      </ChatAppStart>
    </AiAgentChatStartupContext>
  );
}
