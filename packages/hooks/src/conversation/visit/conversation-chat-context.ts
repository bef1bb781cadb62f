/*
 * Hands the stores of one visit to the components below a React context and gives them hooks that
 * select from a single store. Each selector hook first gets the whole object through
 * useConversationChatStores and then picks its store from it. The last hook combines a
 * conversation row with the blocked people to get its preview.
 */
import { previewOf } from '@velmora/core/conversation/blocks/person-block-rules';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { createContext } from 'react';
import { selectorHookOf } from '../../shared/selector-hook';
import type { PersonBlockStore } from '../blocks/person-block-store';
import type { PageConversationChat } from '../chat/page-conversation-chat';
import type { ManagerUsersStore } from '../customer/manager-users-store';
import type { ScheduledMessageStore } from '../scheduled/scheduled-message-store';
import type { ThreadStore } from '../thread/thread-store';
import type { ConversationListStore } from './conversation-list-store';
import type { ConversationMessageStore } from './conversation-message-store';
import { useRequiredContext } from '../../shared/use-required-context';

/**
 * A session creates these for its visit. The chat store is not among them, because it belongs to
 * the page and goes on after the visit is disposed.
 */
export interface ConversationVisitStores {
  list: ConversationListStore;
  managerUsers: ManagerUsersStore;
  messages: ConversationMessageStore;
  thread: ThreadStore;
  scheduled: ScheduledMessageStore;
  blocks: PersonBlockStore;
}

/**
 * Adds the chat store of the page, so that a component finds everything in one context.
 */
export interface ConversationChatStores extends PageConversationChat, ConversationVisitStores {}

/**
 * The object stays the same during a visit, so that components are only drawn again for the values that they select
 * from its stores.
 */
export const ConversationChatContext = createContext<ConversationChatStores | null>(null);

export const useConversationChatStores = (): ConversationChatStores =>
  useRequiredContext(ConversationChatContext, 'ConversationChatContext');

/**
 * The second argument names the store, and the component passes the selector for its state. The
 * message store has no such hook here.
 */
export const useConversationChat = selectorHookOf(useConversationChatStores, (stores) => stores.chat);
export const useConversationList = selectorHookOf(useConversationChatStores, (stores) => stores.list);
export const useManagerUsers = selectorHookOf(useConversationChatStores, (stores) => stores.managerUsers);
export const useThread = selectorHookOf(useConversationChatStores, (stores) => stores.thread);
export const useScheduledMessages = selectorHookOf(useConversationChatStores, (stores) => stores.scheduled);
export const usePersonBlocks = selectorHookOf(useConversationChatStores, (stores) => stores.blocks);

/** Enough for two lines in the widest sidebar. */
export const PREVIEW_LENGTH = 80;

/**
 * The preview is computed inside the selector from blockedIds, so it follows the block list even
 * when the conversation row stays the same.
 */
export function useLastMessagePreview(conversation: Conversation): string {
  return usePersonBlocks(({ blockedIds }) => previewOf(conversation, blockedIds, PREVIEW_LENGTH));
}
