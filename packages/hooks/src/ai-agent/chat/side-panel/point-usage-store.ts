/*
 * Keeps the point usage of one conversation in a Zustand store. The read slice supplies loading,
 * failure and retry, while this store adds the request and the empty value `null`.
 */
import { readAiConversationPointUsage } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import type { PointUsage } from '@velmora/core/ai-agent/requests/point-usage-shape';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { AiChatParts } from '../ai-chat-parts';
import { createPartReadSlice, type PartReadSlice } from './part-read-slice';

export interface PointUsageState extends PartReadSlice {
  usage: PointUsage | null;
}

export type PointUsageStore = StoreApi<PointUsageState>;

export function createPointUsageStore({
  http,
  connectivity,
}: Pick<AiChatParts, 'http' | 'connectivity'>): PointUsageStore {
  const reading = createPartReadSlice<Pick<PointUsageState, 'usage'>>(connectivity, {
    nothing: { usage: null },
    async read(conversationId) {
      const usage = await readAiConversationPointUsage(http, conversationId);
      // An empty answer is passed on as it is, so it does not overwrite `usage`.
      return usage && { usage };
    },
  });
  return createStore<PointUsageState>()((...api) => ({ ...reading(...api), usage: null }));
}
