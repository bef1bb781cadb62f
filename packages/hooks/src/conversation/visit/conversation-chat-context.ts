import { previewOf } from '@velmora/core/conversation/blocks/person-block-rules';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { PersonBlockState, PersonBlockStore } from '../blocks/person-block-store';
import type { ConversationChatState } from '../chat/conversation-chat-store';
import type { PageConversationChat } from '../chat/page-conversation-chat';
import type { ManagerUsersState, ManagerUsersStore } from '../customer/manager-users-store';
import type { ScheduledMessageState, ScheduledMessageStore } from '../scheduled/scheduled-message-store';
import type { ThreadState, ThreadStore } from '../thread/thread-store';
import type { ConversationListState, ConversationListStore } from './conversation-list-store';
import type { ConversationMessageStore } from './conversation-message-store';

export interface ConversationVisitStores {
  list: ConversationListStore;
  managerUsers: ManagerUsersStore;
  messages: ConversationMessageStore;
  thread: ThreadStore;
  scheduled: ScheduledMessageStore;
  blocks: PersonBlockStore;
}

export interface ConversationChatStores extends PageConversationChat, ConversationVisitStores {}

/**
 * The object stays the same during a visit, so that components are only drawn again for the values that they select
 * from its stores.
 */
export const ConversationChatContext = createContext<ConversationChatStores | null>(null);

export function useConversationChatStores(): ConversationChatStores {
  const stores = useContext(ConversationChatContext);
  if (!stores) throw new Error("This part must be drawn inside the conversation app's frame.");
  return stores;
}

export function useConversationChat<Value>(select: (state: ConversationChatState) => Value): Value {
  return useStore(useConversationChatStores().chat, select);
}

export function useConversationList<Value>(select: (state: ConversationListState) => Value): Value {
  return useStore(useConversationChatStores().list, select);
}

export function useManagerUsers<Value>(select: (state: ManagerUsersState) => Value): Value {
  return useStore(useConversationChatStores().managerUsers, select);
}

export function useThread<Value>(select: (state: ThreadState) => Value): Value {
  return useStore(useConversationChatStores().thread, select);
}

export function useScheduledMessages<Value>(select: (state: ScheduledMessageState) => Value): Value {
  return useStore(useConversationChatStores().scheduled, select);
}

export function usePersonBlocks<Value>(select: (state: PersonBlockState) => Value): Value {
  return useStore(useConversationChatStores().blocks, select);
}

/** Enough for two lines in the widest sidebar. */
export const PREVIEW_LENGTH = 80;

export function useLastMessagePreview(conversation: Conversation): string {
  return usePersonBlocks(({ blockedIds }) => previewOf(conversation, blockedIds, PREVIEW_LENGTH));
}
