/*
 * Keeps one chat store, together with its parts, for each startup object, so that a later visit
 * finds the same store.
 */
import type { ConversationChatParts } from './conversation-chat-parts';
import { createConversationChatStore, type ConversationChatStore } from './conversation-chat-store';

export interface PageConversationChat {
  parts: ConversationChatParts;
  chat: ConversationChatStore;
}

const chatOfStartup = new WeakMap<object, PageConversationChat>();

/** The chat store of the page. Created at the first visit. */
export function pageConversationChat(
  startup: object,
  makeParts: () => ConversationChatParts,
): PageConversationChat {
  // `makeParts` runs only if nothing is stored for this startup. Later calls get the first parts,
  // even if they pass another function.
  let built = chatOfStartup.get(startup);
  if (!built) {
    const parts = makeParts();
    built = { parts, chat: createConversationChatStore(parts) };
    chatOfStartup.set(startup, built);
  }
  return built;
}

/**
 * Only looks, and returns null before the first visit.
 */
export function pageConversationChatFor(startup: object): PageConversationChat | null {
  return chatOfStartup.get(startup) ?? null;
}
