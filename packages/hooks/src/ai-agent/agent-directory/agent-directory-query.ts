import { type QueryClient, queryOptions } from '@tanstack/react-query';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { logError } from '@velmora/core/http/log-error';

// The Agents that the AI chat shows and offers. The agent settings invalidate this query when they change an Agent.

export function agentDirectoryKey() {
  return ['ai-agent', 'agent-directory'] as const;
}

/** Other people and other windows change Agents too, so the list is read again once it is older than this. */
const FRESH_MS = 5 * 60_000;

/** The first value comes from the chat config, which may have been read long before. */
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
        logError('[ai-app] agent list refresh failed:', error);
        throw error;
      }
    },
    initialData: initial,
    initialDataUpdatedAt: initialReadAt,
    staleTime: ({ state, meta }) => (state.dataUpdatedAt < Number(meta?.markedAt ?? 0) ? 0 : FRESH_MS),
    refetchOnWindowFocus: true,
    // The chat config is read only once. If this query were dropped while the person is in the settings, the next visit
    // would show the old Agents of the chat config again.
    gcTime: Infinity,
  });
}

export function markAgentDirectoryStale(queryClient: QueryClient): void {
  // Before the first visit there is no query that could be invalidated, so the time of the change is stored in its
  // defaults.
  queryClient.setQueryDefaults(agentDirectoryKey(), { meta: { markedAt: Date.now() } });
  void queryClient.invalidateQueries({ queryKey: agentDirectoryKey() });
}
