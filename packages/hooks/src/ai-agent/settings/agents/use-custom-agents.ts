import { queryOptions, useQuery } from '@tanstack/react-query';
import { readCustomAgents } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '../../../http/http-client-context';
import { templateListCacheWriters } from '../list-cache';

const AGENT_LIST_KEY = ['ai-agent', 'custom-agents'] as const;

/** The list is kept while the person looks at other tabs, but only for this time, because others change agents too. */
const CACHE_MS = 5 * 60_000;

export function useCustomAgents({ enabled }: { enabled: boolean }) {
  return useQuery({ ...customAgentsQuery(useHttpClient()), enabled });
}

export function customAgentsQuery(http: HttpClient) {
  return queryOptions({
    queryKey: AGENT_LIST_KEY,
    queryFn: () => readCustomAgents(http),
    staleTime: Infinity,
    gcTime: CACHE_MS,
    // The forms are filled from this list, so they would show old values if it were not read again.
    refetchOnMount: 'always',
  });
}

export const {
  put: putSavedAgent,
  drop: dropAgent,
  markStale: markCustomAgentsStale,
  reload: reloadCustomAgents,
  lookAgain: lookAtCustomAgentsAgain,
  putRating: putAgentTemplateRating,
} = templateListCacheWriters<CustomAgent>(AGENT_LIST_KEY, byName, readCustomAgents);
