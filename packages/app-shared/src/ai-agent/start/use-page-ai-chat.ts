/*
 * Joins a mounted page to a chat that outlives it. The hook collects services from the contexts,
 * gets the chat from `pageAiChat`, which keeps one for each startup object, and opens a session on
 * it for the conversation in the address. The chat is shared between visits, while the returned
 * `stores` also hold what belongs to this visit's session.
 */
import { useQueryClient } from '@tanstack/react-query';
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { useOfferedAgents } from '@velmora/hooks/ai-agent/agent-directory/use-agent-directory';
import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatParts } from '@velmora/hooks/ai-agent/chat/ai-chat-parts';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { useAiChatStartData } from '@velmora/hooks/ai-agent/chat/page/ai-chat-start-data';
import {
  type AiAgentChatStartup,
  useAiAgentChatStartup,
} from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { useAiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { createAiChatStore } from '@velmora/hooks/ai-agent/chat/store/ai-chat-store';
import { useAiChatSession } from '@velmora/hooks/ai-agent/chat/visit/use-ai-chat-session';
import { createEnvironmentSaveStore } from '@velmora/hooks/ai-agent/environments/environment-save-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import {
  useLocalMemory,
  useOptionalCurrentTimeZone,
  useOptionalFolderPicking,
  useOptionalSoundPlaying,
  useOptionalThisComputer,
  useSitePages,
} from '@velmora/hooks/platform/platform-context';
import type { WaitingQuestions } from '@velmora/sync/ai-agent/waiting-questions';
import { useState } from 'react';
import { useAiChatPage } from '../address/use-ai-chat-page';
import { createWebAiChatParts } from './web-ai-chat-parts';

/** Opens the page's AI chat for as long as the caller is mounted. Pass `stores` to the `AiChatContext`. */
export function usePageAiChat({ app = 'ai-agent' }: { app?: AiChatAppName } = {}): {
  stores: AiChatStores;
  entry: AiChatEntry;
} {
  const startup = useAiAgentChatStartup();
  const { config, localChatStore } = useAiChatStartData();
  // Built on each render because hooks must run each time, but used only when `pageAiChat` has to
  // create the parts. A later visit gets the parts made from the first visit's options.
  const options = {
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
  // The initializer keeps the same chat for the whole mount. React may run it twice in
  // development, which does no harm because the second run finds the chat in the map.
  const [{ parts, chat, environmentSaves }] = useState(() =>
    pageAiChat(startup, waitingQuestions, () => createWebAiChatParts(options)),
  );

  // Null when the address names no conversation.
  const conversationId = useAiChatPage()?.conversationId ?? null;
  const opening = { offeredAgents: useOfferedAgents(), quickStart: config };
  const { session, entry } = useAiChatSession(
    parts,
    chat,
    localChatStore,
    conversationId,
    opening,
    startup.sessionWatches,
    app,
  );

  // Captured at the first render, so the context value keeps its identity and its readers aren't
  // rendered again each time this hook runs. The session's stores are spread last and win over an
  // equal key.
  const [stores] = useState(() => ({ parts, chat, environmentSaves, ...session.stores }));
  return { stores, entry };
}

type PageAiChat = Pick<AiChatStores, 'parts' | 'chat' | 'environmentSaves'>;

/**
 * Weak keys let a chat be collected together with its startup object. A caller that passes a new
 * startup object gets a new chat.
 */
const chats = new WeakMap<AiAgentChatStartup, PageAiChat>();

/** The first visit creates the chat. Later visits get the same one, so that a reply keeps streaming in between. */
function pageAiChat(
  startup: AiAgentChatStartup,
  waitingQuestions: WaitingQuestions,
  createParts: () => AiChatParts,
): PageAiChat {
  const known = chats.get(startup);
  if (known) return known;
  const parts = createParts();
  const built = {
    parts,
    chat: createAiChatStore(parts),
    environmentSaves: createEnvironmentSaveStore(),
  };
  // An answer may also fail after the person has left, and the question then waits again.
  built.chat.subscribe(({ toolApprovalMemory }, before) => {
    // The listener runs on every change of the chat store, so unrelated changes are dropped by
    // comparing references. It relies on the memory being replaced, not changed in place.
    if (toolApprovalMemory === before.toolApprovalMemory) return;
    // Merges rather than replaces: answers `{a, b}` and a memory of `{b, c}` give `{a, b, c}`,
    // with `b` taken from the memory. A key that is missing from the memory keeps its earlier
    // answer.
    waitingQuestions.setState(({ answers }) => ({ answers: { ...answers, ...toolApprovalMemory } }));
  });
  // Stored only after the subscription is made, so each chat in the map has exactly one listener,
  // however many visits follow.
  chats.set(startup, built);
  return built;
}
