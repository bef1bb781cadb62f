import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEnvironment } from '@velmora/hooks/ai-agent/chat/ai-chat-environment';
import type { AiAgentChatStartup } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { createAiChatStore } from '@velmora/hooks/ai-agent/chat/store/ai-chat-store';
import type { WaitingQuestions } from '@velmora/sync/ai-agent/waiting-questions';

type PageAiChat = Pick<AiChatStores, 'environment' | 'chat'>;

const chats = new WeakMap<AiAgentChatStartup, PageAiChat>();

/** The first visit creates the chat. Later visits get the same one, so that a reply keeps streaming in between. */
export function pageAiChat(
  startup: AiAgentChatStartup,
  waitingQuestions: WaitingQuestions,
  createEnvironment: () => AiChatEnvironment,
): PageAiChat {
  const known = chats.get(startup);
  if (known) return known;
  const environment = createEnvironment();
  const built = { environment, chat: createAiChatStore(environment) };
  // An answer may also fail after the person has left, and the question then waits again.
  built.chat.subscribe(({ toolApprovalMemory }, before) => {
    if (toolApprovalMemory === before.toolApprovalMemory) return;
    waitingQuestions.setState(({ answers }) => ({ answers: { ...answers, ...toolApprovalMemory } }));
  });
  chats.set(startup, built);
  return built;
}
