import { queryOptions, useQuery, type QueryClient } from '@tanstack/react-query';
import {
  readCustomAgents,
  type AgentListAnswer,
} from '@velmora/core/ai-agent/settings/agents/agent-requests';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import { withHeldTemplateRating } from '@velmora/core/template/template-rating';
import type { RatingAnswer } from '@velmora/core/template/template-records';
import { useHttpClient } from '../../../http/http-client-context';
import { listCacheWriters } from '../list-cache';
import { markAgentChoicesStale } from './use-agent-choices';

const AGENT_LIST_KEY = ['ai-agent', 'custom-agents'] as const;

const writers = listCacheWriters<CustomAgent>(AGENT_LIST_KEY, byName);

export function useCustomAgents({ enabled }: { enabled: boolean }) {
  return useQuery({ ...customAgentsQuery(useHttpClient()), enabled });
}

export function customAgentsQuery(http: HttpClient) {
  return queryOptions({
    queryKey: AGENT_LIST_KEY,
    queryFn: () => readCustomAgents(http),
    staleTime: Infinity,
    // The list is kept while the person looks at other tabs.
    gcTime: Infinity,
  });
}

export const { drop: dropAgent, markStale: markCustomAgentsStale, reload: reloadCustomAgents } = writers;

export function putSavedAgent(client: QueryClient, row: CustomAgent): void {
  writers.put(client, withHeldTemplateRating(heldAgent(client, row.id), row));
  markAgentChoicesStale(client, row.id);
}

export function putAgentTemplateRating(client: QueryClient, id: string, rating: RatingAnswer): void {
  const row = heldAgent(client, id);
  if (row?.template_source)
    writers.put(client, { ...row, template_source: { ...row.template_source, ...rating } });
}

const heldAgent = (client: QueryClient, id: string) =>
  client.getQueryData<AgentListAnswer>(AGENT_LIST_KEY)?.data.find((row) => row.id === id);
