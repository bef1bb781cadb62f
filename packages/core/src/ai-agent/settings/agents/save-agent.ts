import { call } from '../../../http/endpoint';
import { withKnown } from '../../../form/with-known';
import type { HttpClient } from '../../../http/http-client';
import { agentDraftOf, agentFieldsOf, mergeAgentLists, type AgentDraft } from './agent-draft';
import { starterPromptBoxesOf, starterPromptsToSave } from '../../starter-prompts';
import { refuseMissingFields } from './agent-field-errors';
import { agentEndpoints, readCustomAgent } from './agent-requests';
import type { AgentSavePayload, CustomAgent } from './custom-agent';

/**
 * Saves what was changed since `saved`. The request always has the whole form, so everything else is sent as the site
 * has it now, and a tool that another window has added stays.
 */
export function saveAgent(
  http: HttpClient,
  id: string,
  payload: AgentSavePayload,
  saved: AgentDraft,
): Promise<CustomAgent> {
  const { tool_accounts: toolAccounts, starter_prompts: prompts, ...others } = payload;
  const body = async () => {
    const newest = agentDraftOf(withKnown(await readCustomAgent(http, id), agentFieldsOf(saved)));
    const starterPrompts = prompts && starterPromptBoxesOf(prompts);
    const {
      toolAccounts: accounts,
      starterPrompts: boxes,
      ...changes
    } = mergeAgentLists({ ...others, toolAccounts, starterPrompts }, saved, newest);
    const whole = {
      ...agentFieldsOf(newest),
      ...changes,
      ...(accounts && { tool_accounts: accounts }),
      ...(boxes && { starter_prompts: starterPromptsToSave(boxes) }),
    };
    // Checked after the merge, because another window may have filled in a field that is empty in this form.
    refuseMissingFields(whole);
    return whole;
  };
  return call(http, agentEndpoints.update, { params: { id }, body });
}
