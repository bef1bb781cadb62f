import { type QueryClient, queryOptions } from '@tanstack/react-query';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';

// The Agents that the AI chat names and offers. The agent settings and the chat meet only through this query.

export function agentDirectoryKey() {
  return ['ai-agent', 'agent-directory'] as const;
}

/** Agents are also made, shared and deleted by others and in other windows. Who comes after this time reads them again. */
const FRESH_MS = 5 * 60_000;

/** Starts on the chat config's Agents, which may have been read long before. */
export function agentDirectoryQuery(
  load: () => Promise<OfferedAgent[]>,
  initial: OfferedAgent[],
  initialReadAt: number,
) {
  return queryOptions({
    queryKey: agentDirectoryKey(),
    async queryFn() {
      try {
        return await load();
      } catch (error) {
        console.error('[ai-app] agent list refresh failed:', error);
        throw error;
      }
    },
    initialData: initial,
    initialDataUpdatedAt: initialReadAt,
    staleTime: ({ state, meta }) => (state.dataUpdatedAt < Number(meta?.markedAt ?? 0) ? 0 : FRESH_MS),
    refetchOnWindowFocus: true,
    // The chat config is read once for the page. If the query were dropped while the person is in the settings,
    // the next visit would start on the old Agents again.
    gcTime: Infinity,
  });
}

export function markAgentDirectoryStale(queryClient: QueryClient): void {
  // Before the first visit there is no query to invalidate, so the query is told of the time.
  queryClient.setQueryDefaults(agentDirectoryKey(), { meta: { markedAt: Date.now() } });
  void queryClient.invalidateQueries({ queryKey: agentDirectoryKey() });
}
