/*
 * Brings together the chat that belongs to the page and the session of this visit, and returns
 * their stores as one object. The platform's services are read from contexts and turned into the
 * chat's parts by a function that pageConversationChat receives. The session then gets the parts,
 * the chat, the local store and the conversation to start with.
 */
import {
  createWebChatParts,
  type WebChatOptions,
} from '@velmora/app-shared/conversation/start/web-chat-parts';
import type { ConversationChatParts } from '@velmora/hooks/conversation/chat/conversation-chat-parts';
import { useConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import { pageConversationChat } from '@velmora/hooks/conversation/chat/page-conversation-chat';
import type { ConversationEntry } from '@velmora/hooks/conversation/flows/open-addressed-conversation';
import type { ConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useConversationChatSession } from '@velmora/hooks/conversation/visit/use-conversation-chat-session';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { useConversationApp } from './conversation-app-context';

/** Returns the page's chat and the stores of this visit, which starts with the conversation of the first render. */
export function usePageConversationChat(conversationId: string | null): {
  stores: ConversationChatStores;
  entry: ConversationEntry | null;
} {
  const startup = useConversationChatStartup();
  // The local store is null until the local database is open, and is passed on as it is, so the
  // session has to start without it.
  const { config, localChatStore } = useConversationApp();
  const http = useHttpClient();
  const sitePages = useSitePages();

  const { parts, chat } = pageConversationChat(startup, () =>
    createWebConversationChatParts({ ...startup.notifications, config, http, sitePages }),
  );
  const { session, entry } = useConversationChatSession(parts, chat, localChatStore, conversationId);
  // The object is made once and kept. It is a context value and a dependency of effects, so a new
  // one at each render would, for example, stop and restart the message alerts.
  const [stores] = useState(() => ({ parts, chat, ...session.stores }));
  return { stores, entry };
}

/**
 * A config without agents gives an empty list, so readers of the parts need no check for a missing
 * one.
 */
function createWebConversationChatParts(options: WebChatOptions): ConversationChatParts {
  return { ...createWebChatParts(options), agents: options.config.agents ?? [] };
}
