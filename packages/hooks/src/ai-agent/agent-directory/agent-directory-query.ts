import { type QueryClient, queryOptions } from '@tanstack/react-query';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';

// The Agents that the AI chat names and offers. The agent settings and the chat meet only through this query.

export function agentDirectoryKey() {
  return ['ai-agent', 'agent-directory'] as const;
}

/** Starts on the chat config's Agents, and only calls `load` after it was marked stale. */
export function agentDirectoryQuery(load: () => Promise<OfferedAgent[]>, initial: OfferedAgent[]) {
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
    staleTime: ({ state }) => (state.dataUpdatedAt === OUTDATED ? 0 : Infinity),
    // The chat config is read once for the page. If the query were dropped while the person is in the settings,
    // the next visit would start on the old Agents again.
    gcTime: Infinity,
  });
}

export function markAgentDirectoryStale(queryClient: QueryClient): void {
  // Before the first visit there is no query to invalidate, so its first rows are declared outdated instead.
  queryClient.setQueryDefaults(agentDirectoryKey(), { initialDataUpdatedAt: OUTDATED });
  void queryClient.invalidateQueries({ queryKey: agentDirectoryKey() });
}

const OUTDATED = 0;
