import type { Conversation } from '@velmora/core/conversation/conversation';
import type { ConversationStatus } from '@velmora/core/conversation/list/conversation-list';
import type { ManagerFilter } from '@velmora/core/conversation/list/customer-managers';
import { mergeConversationRows } from '@velmora/core/conversation/list/merge-conversation-rows';
import { readConversations } from '@velmora/sync/conversation/conversation-reads';
import { CONVERSATION_LIST_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { readDuringVisit, type VisitStore } from './visit-store';

export interface ConversationListState extends VisitStore {
  /** The conversations of both tabs, including archived ones. Those that have not changed keep their object. */
  conversations: readonly Conversation[];
  /** False until the first sync. An empty list means that there are no conversations only if this is true. */
  isKnown: boolean;
  status: ConversationStatus;
  managerFilter: ManagerFilter;
  setStatus(status: ConversationStatus): void;
  setManagerFilter(filter: ManagerFilter): void;
}

export type ConversationListStore = StoreApi<ConversationListState>;

export function createConversationListStore({
  currentUserId,
}: {
  currentUserId: string;
}): ConversationListStore {
  return createStore<ConversationListState>()((set, get) => ({
    conversations: [],
    isKnown: false,
    status: 'active',
    managerFilter: 'all',
    setStatus: (status) => set({ status }),
    setManagerFilter: (managerFilter) => set({ managerFilter }),
    ...readDuringVisit(CONVERSATION_LIST_TABLES, async (reader) => {
      const rows = await readConversations(reader.queryBuilder(), currentUserId);
      const { conversations, isKnown } = get();
      const hasSynced = hasSyncedOnce(reader.powerSync());
      const merged = mergeConversationRows(conversations, rows);
      if (merged || hasSynced !== isKnown) {
        set({ conversations: merged ?? conversations, isKnown: hasSynced });
      }
    }),
  }));
}
