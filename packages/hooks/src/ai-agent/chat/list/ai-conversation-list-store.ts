/*
 * Holds the AI conversations of one app as they are in the local database, together with the
 * filter and the search words that the screens apply to them. `createLocalListReader` supplies the
 * reading methods, and its `read` callback turns the rows of the database into state. The setters
 * change only the filter values and read nothing, so the stored list stays complete whichever
 * filter is chosen.
 */
import { type AiChatAppName, isOfApp } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { ConversationStatus } from '@velmora/core/conversation/list/conversation-list';
import { mergeConversationRows } from '@velmora/core/conversation/list/merge-conversation-rows';
import { readAiConversations } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { AI_CONVERSATION_LIST_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLocalListReader, type LocalListReader } from '../../../chat/local-list-reader';
import type { AiChatParts } from '../ai-chat-parts';

export interface AiConversationListState extends LocalListReader {
  /** All conversations of the app, unfiltered. Those that have not changed keep their object. */
  conversations: readonly Conversation[];
  /** The screens filter by `status` and `search` with `listedAiConversations`. */
  status: ConversationStatus;
  search: string;
  setStatus(status: ConversationStatus): void;
  setSearch(words: string): void;
  /** False until the first sync. An empty list means that there are no conversations only if this is true. */
  isKnown: boolean;
}

export type AiConversationListStore = StoreApi<AiConversationListState>;

export function createAiConversationListStore(
  { currentUser, timers }: Pick<AiChatParts, 'currentUser' | 'timers'>,
  app: AiChatAppName = 'ai-agent',
): AiConversationListStore {
  return createStore<AiConversationListState>()((set, get) => ({
    conversations: [],
    status: 'active',
    search: '',
    isKnown: false,
    setStatus: (status) => set({ status }),
    setSearch: (search) => set({ search }),
    ...createLocalListReader({
      tables: AI_CONVERSATION_LIST_TABLES,
      timers,
      async read(opened) {
        const all = await readAiConversations(opened.queryBuilder(), currentUser.id);
        // Taken after the read has finished, so that the rows are merged into the list as it is
        // now, not as it was before the wait.
        const { conversations, isKnown } = get();
        const hasSynced = hasSyncedOnce(opened.powerSync());
        const ofApp = all.filter((conversation) => isOfApp(conversation, app));
        const merged = mergeConversationRows(conversations, ofApp);
        // Without a change nothing is set, so subscribers are not called. The first sync may bring
        // no rows at all, and `isKnown` must still become true then, because the empty list now
        // has a meaning.
        if (merged || hasSynced !== isKnown) {
          set({ conversations: merged ?? conversations, isKnown: hasSynced });
        }
      },
    }),
  }));
}
