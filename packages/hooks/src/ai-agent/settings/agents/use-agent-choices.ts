import { queryOptions, useQuery, useQueryClient, type UseQueryResult } from '@tanstack/react-query';
import {
  readAgentAccountCredentials,
  readAgentKnowledgeChoices,
  readAgentMailCredentials,
  readAgentModelKeyChoices,
  readAgentSkillChoices,
  readAgentWorkflowTools,
  readToolCatalogue,
} from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import type {
  CredentialChoice,
  CredentialChoicesRead,
} from '@velmora/core/ai-agent/settings/tools/credential-slots';
import { WORKFLOW_TOOLS_LOAD_FAILED } from '@velmora/core/ai-agent/settings/tools/tool-words';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import { readOf } from '@velmora/core/async/read';
import { useEffect, useRef } from 'react';
import { useHttpClient } from '../../../http/http-client-context';

// The options of the panes in an agent's form. The cache keeps them only while a component uses the query.

export type AgentKeyChoicesRead = ReturnType<typeof useAgentModelKeyChoices>;
export type AgentWorkflowTools = ReturnType<typeof useAgentWorkflowTools>;

export const useAgentModelKeyChoices = (id: string) => useChoices(id, 'model-keys', readAgentModelKeyChoices);

export const useAgentSkillChoices = (id: string, enabled = true) =>
  useChoices(id, 'skills', readAgentSkillChoices, enabled);

export const useAgentKnowledgeChoices = (id: string, enabled = true) =>
  useChoices(id, 'knowledge', readAgentKnowledgeChoices, enabled);

export const useAgentToolCatalogue = (id: string, enabled = true) =>
  useChoices(id, 'tools', readToolCatalogue, enabled);

export function useAgentWorkflowTools(id: string) {
  const read = readOf(
    useChoices(id, 'workflow-tools', readAgentWorkflowTools),
    () => WORKFLOW_TOOLS_LOAD_FAILED,
  );
  const { group = null, notGranted = [] } = read.state === 'loaded' ? read.value : {};
  return { read, group, notGranted };
}

export const useAgentMailCredentials = (id: string): CredentialChoicesRead =>
  credentialsReadOf(useChoices(id, 'mail', readAgentMailCredentials));

export const useAgentAccountCredentials = (id: string, type: string): CredentialChoicesRead =>
  credentialsReadOf(
    useChoices(id, `accounts:${type}`, (http) => readAgentAccountCredentials(http, id, type)),
  );

/**
 * Keeps the options of 工具, 技能 and 知識 in the cache while another pane is open. They depend on the agent's saved picks,
 * its place and its owner, so they are read again when the row of the open agent has changed, here or in another
 * window.
 */
export function useAgentChoices(agent: CustomAgent): void {
  useAgentToolCatalogue(agent.id, false);
  useAgentSkillChoices(agent.id, false);
  useAgentKnowledgeChoices(agent.id, false);
  const client = useQueryClient();
  const readFor = useRef(agent);
  useEffect(() => {
    if (readFor.current === agent) return;
    readFor.current = agent;
    void client.invalidateQueries({ queryKey: agentChoicesKey(agent.id) });
  }, [client, agent]);
}

export function agentReadFailureOf(error: unknown): 'refused' | 'failed' {
  return failureOf(error)?.status === 403 ? 'refused' : 'failed';
}

const agentChoicesKey = (id: string) => ['ai-agent', 'agent-choices', id] as const;

function useChoices<Choices>(
  id: string,
  name: string,
  read: (http: HttpClient, id: string) => Promise<Choices>,
  enabled = true,
) {
  const http = useHttpClient();
  return useQuery(
    queryOptions({
      queryKey: [...agentChoicesKey(id), name],
      queryFn: () => read(http, id),
      staleTime: Infinity,
      enabled,
    }),
  );
}

function credentialsReadOf({ data, error }: UseQueryResult<CredentialChoice[]>): CredentialChoicesRead {
  // Options that were read are still shown if a later read fails.
  if (data) return { status: 'answered', choices: data };
  if (!error) return { status: 'loading' };
  return { status: agentReadFailureOf(error) === 'refused' ? 'forbidden' : 'failed' };
}
