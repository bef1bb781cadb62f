import { queryOptions, useQuery, type QueryClient, type UseQueryResult } from '@tanstack/react-query';
import {
  readAgentAccountCredentials,
  readAgentKnowledgeChoices,
  readAgentMailCredentials,
  readAgentModelKeyChoices,
  readAgentSkillChoices,
  readAgentWorkflowTools,
  readToolCatalogue,
} from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import type {
  CredentialChoice,
  CredentialChoicesRead,
} from '@velmora/core/ai-agent/settings/tools/credential-slots';
import { WORKFLOW_TOOLS_LOAD_FAILED } from '@velmora/core/ai-agent/settings/tools/tool-words';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import { readOf } from '@velmora/core/async/read';
import { useHttpClient } from '../../../http/http-client-context';

// What the panes of one agent's form pick from. The cache keeps a read only while somebody watches it.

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
  const { group = null, notGranted = [] } = read.state === 'there' ? read.value : {};
  return { read, group, notGranted };
}

export const useAgentMailCredentials = (id: string): CredentialChoicesRead =>
  credentialsReadOf(useChoices(id, 'mail', readAgentMailCredentials));

export const useAgentAccountCredentials = (id: string, type: string): CredentialChoicesRead =>
  credentialsReadOf(
    useChoices(id, `accounts:${type}`, (http) => readAgentAccountCredentials(http, id, type)),
  );

/** Keeps what 工具, 技能 and 知識 have read while another pane is open. It reads nothing itself. */
export function useKeepAgentChoices(id: string): void {
  useAgentToolCatalogue(id, false);
  useAgentSkillChoices(id, false);
  useAgentKnowledgeChoices(id, false);
}

/** The reads describe the agent's saved picks, and follow its place and its owner. */
export function markAgentChoicesStale(client: QueryClient, id: string): void {
  void client.invalidateQueries({ queryKey: agentChoicesKey(id) });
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
  // What was read stays when a later read fails.
  if (data) return { status: 'answered', choices: data };
  if (!error) return { status: 'loading' };
  return { status: agentReadFailureOf(error) === 'refused' ? 'forbidden' : 'failed' };
}
