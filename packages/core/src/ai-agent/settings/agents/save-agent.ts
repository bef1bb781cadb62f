import type { HttpClient } from '../../../http/http-client';
import { agentDraftOf, mergeAgentLists, type AgentDraft } from './agent-draft';
import { readCustomAgent, updateCustomAgent } from './agent-requests';
import type { AgentSavePayload, CustomAgent } from './custom-agent';

/**
 * Saves what was changed since `saved`. Changed lists are first merged with the newest ones, so that a tool that
 * another window has added stays.
 */
export async function saveAgent(
  http: HttpClient,
  id: string,
  payload: AgentSavePayload,
  saved: AgentDraft,
): Promise<CustomAgent> {
  const { tools, tool_accounts: toolAccounts, skills, knowledge, models } = payload;
  const lists = { tools, toolAccounts, skills, knowledge, models };
  if (Object.values(lists).every((list) => list === undefined)) return updateCustomAgent(http, id, payload);

  const newest = agentDraftOf(await readCustomAgent(http, id));
  const { toolAccounts: tool_accounts, ...others } = mergeAgentLists(lists, saved, newest);
  return updateCustomAgent(http, id, { ...payload, ...others, tool_accounts });
}
