import { call } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';
import { agentDraftOf, agentFieldsOf, mergeAgentLists, type AgentDraft } from './agent-draft';
import { refuseMissingFields } from './agent-field-errors';
import { agentEndpoints, readCustomAgent } from './agent-requests';
import type { AgentSavePayload, CustomAgent } from './custom-agent';

/**
 * Saves what was changed since `saved`. The request always has the whole form, so everything else is sent as the site has it
 * now, and a tool that another window has added stays.
 */
export function saveAgent(
  http: HttpClient,
  id: string,
  payload: AgentSavePayload,
  saved: AgentDraft,
): Promise<CustomAgent> {
  const { tool_accounts: toolAccounts, ...others } = payload;
  const body = async () => {
    const newest = agentDraftOf(await readCustomAgent(http, id));
    const merged = mergeAgentLists({ ...others, toolAccounts }, saved, newest);
    const { toolAccounts: tool_accounts = newest.toolAccounts, ...changes } = merged;
    const whole = { ...agentFieldsOf(newest), ...changes, tool_accounts };
    // Only now, because somebody else may have filled in a field that was empty when this form was opened.
    refuseMissingFields(whole);
    return whole;
  };
  return call(http, agentEndpoints.update, { params: { id }, body });
}
