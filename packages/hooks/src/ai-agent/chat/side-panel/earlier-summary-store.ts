/*
 * Creates the store that holds the earlier summary of a conversation. `followConversationStreams`
 * does the reading and subscribing, and reports back through callbacks that write `summary`.
 */
import type { EarlierSummary } from '@velmora/core/ai-agent/conversation/earlier-summary';
import { readEarlierSummary, subscribeEarlierSummary } from '@velmora/sync/ai-agent/earlier-summary-reads';
import { EARLIER_SUMMARY_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  type ConversationFollow,
  followConversationStreams,
} from '../../../chat/follow-conversation-streams';

export interface EarlierSummaryState extends ConversationFollow {
  summary: EarlierSummary | null;
}

export type EarlierSummaryStore = StoreApi<EarlierSummaryState>;

export function createEarlierSummaryStore(): EarlierSummaryStore {
  return createStore<EarlierSummaryState>()((set) => ({
    summary: null,
    ...followConversationStreams({
      name: 'useEarlierSummary',
      tables: EARLIER_SUMMARY_TABLES,
      read: readEarlierSummary,
      subscribe: subscribeEarlierSummary,
      // Null means that there is no summary, so it must not count as rows.
      hasRows: (summary) => summary !== null,
      onRows: (summary) => set({ summary }),
      // Clears the summary, so that it does not remain in the store after its conversation was
      // left.
      onLeave: () => set({ summary: null }),
    }),
  }));
}
