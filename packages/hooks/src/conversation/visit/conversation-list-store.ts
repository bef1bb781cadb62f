import type { Conversation } from '@velmora/core/conversation/conversation';
import type { ConversationStatus } from '@velmora/core/conversation/list/conversation-list';
import type { ManagerFilter } from '@velmora/core/conversation/list/customer-managers';
import { mergeConversationRows } from '@velmora/core/conversation/list/merge-conversation-rows';
import { readConversations, readFirstConversations } from '@velmora/sync/conversation/conversation-reads';
import { CONVERSATION_LIST_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { readDuringVisit, type VisitStore } from './visit-store';

export interface ConversationListState extends VisitStore {
  /** The conversations of both tabs, including archived ones. Those that have not changed keep their object. */
  conversations: readonly Conversation[];
  /**
   * False until the first sync, and until all rows were read. An empty list means that there are no conversations only
   * if this is true.
   */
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
  /** The rows at the top of the list are read first, and in a large workspace more often than all rows. */
  let first: readonly Conversation[] = [];
  let all: readonly Conversation[] = [];

  return createStore<ConversationListState>()((set, get) => {
    const show = (isKnown: boolean) => {
      const firstIds = new Set(first.map(({ id }) => id));
      const rows = [...first, ...all.filter(({ id }) => !firstIds.has(id))];
      const { conversations, isKnown: wasKnown } = get();
      const merged = mergeConversationRows(conversations, rows);
      if (merged || isKnown !== wasKnown) set({ conversations: merged ?? conversations, isKnown });
    };
    const readFirst = async (reader: LocalChatReader) => {
      first = await readFirstConversations(reader.queryBuilder(), currentUserId);
      show(get().isKnown);
    };
    let firstRead = Promise.resolve();
    const firstReads = readDuringVisit(CONVERSATION_LIST_TABLES, (reader) => (firstRead = readFirst(reader)));
    const allReads = readDuringVisit(CONVERSATION_LIST_TABLES, async (reader) => {
      // The database answers one query at a time, and the first rows need several.
      await Promise.allSettled([firstRead]);
      const rows = await readConversations(reader.queryBuilder(), currentUserId);
      const { conversations } = get();
      // Keeps the objects that are shown, because comparing a row with itself takes no time at the next read.
      all = mergeConversationRows(conversations, rows) ?? conversations;
      show(hasSyncedOnce(reader.powerSync()));
    });

    return {
      conversations: [],
      isKnown: false,
      status: 'active',
      managerFilter: 'all',
      setStatus: (status) => set({ status }),
      setManagerFilter: (managerFilter) => set({ managerFilter }),
      start(reader) {
        firstReads.start(reader);
        allReads.start(reader);
      },
      dispose() {
        firstReads.dispose();
        allReads.dispose();
      },
    };
  });
}
