import type { ConversationChatEnvironment } from './conversation-chat-environment';
import { createConversationChatStore, type ConversationChatStore } from './conversation-chat-store';

export interface PageConversationChat {
  environment: ConversationChatEnvironment;
  chat: ConversationChatStore;
}

const chatOfStartup = new WeakMap<object, PageConversationChat>();

/** The chat store of the page. Created at the first visit. */
export function pageConversationChat(
  startup: object,
  makeEnvironment: () => ConversationChatEnvironment,
): PageConversationChat {
  let built = chatOfStartup.get(startup);
  if (!built) {
    const environment = makeEnvironment();
    built = { environment, chat: createConversationChatStore(environment) };
    chatOfStartup.set(startup, built);
  }
  return built;
}

export function pageConversationChatFor(startup: object): PageConversationChat | null {
  return chatOfStartup.get(startup) ?? null;
}
