import { queryOptions, useQuery } from '@tanstack/react-query';
import {
  readAgentSkillChoices,
  readToolCatalogue,
} from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import {
  agentHistoryLabels,
  NO_AGENT_HISTORY_LABELS,
  type AgentHistoryLabels,
} from '@velmora/core/ai-agent/settings/agents/agent-history-fields';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '../../../http/http-client-context';

/**
 * Read whenever the history is opened. Until then, and if the reads fail, the records show the internal names of tools
 * and the ids of skills.
 */
export function useAgentHistoryLabels(id: string, open: boolean): AgentHistoryLabels {
  const { data } = useQuery({ ...agentHistoryLabelsQuery(useHttpClient(), id), enabled: open });
  return data ?? NO_AGENT_HISTORY_LABELS;
}

function agentHistoryLabelsQuery(http: HttpClient, id: string) {
  return queryOptions({
    queryKey: ['ai-agent', 'agent-history-labels', id],
    async queryFn() {
      const [catalogue, skills] = await Promise.all([
        readToolCatalogue(http, id).catch(() => null),
        readAgentSkillChoices(http, id).catch(() => null),
      ]);
      return agentHistoryLabels(catalogue, skills);
    },
    staleTime: 0,
  });
}
