import { AiChatProvider } from '@velmora/app-shared/ai-agent/start/ai-chat-provider';
import { createPageAiAgentChatStartup } from '@velmora/app-shared/ai-agent/start/page-ai-agent-chat-startup';
import { ChatAppStart } from '@velmora/app-shared/conversation/start/chat-app-start';
import { readCodingAddress } from '@velmora/core/coding/coding-address';
import { AiAgentChatStartupContext } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { Navigate, useLocation } from 'react-router';
import { CODING_CHAT_APP } from './coding-chat-app';
import { CodingFrame } from './coding-frame';

/**
 * The root component of the app. All its pages render the same element, so that moving between them does not start the
 * chat again.
 */
export default function CodingApp() {
  const address = readCodingAddress(useLocation().pathname);
  return address.kind === 'redirect' ? <Navigate replace to={address.to} /> : <CodingStart />;
}

/**
 * This app has its own startup, so that its open conversation, draft and choices are separate from those of the AI
 * agent app.
 */
const startupOf = oncePerPage((page) => createPageAiAgentChatStartup({ page }));

function CodingStart() {
  const startup = startupOf(usePageServices());

  return (
    <AiAgentChatStartupContext value={startup}>
      <ChatAppStart
        knownConfig={startup.knownConfig}
        // `quickStart` is not read here, because it can be used only once and is meant for the AI agent app.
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
