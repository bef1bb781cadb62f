/*
 * Checks a request to save an agent and works out the fields to store. The request is laid over
 * the stored fields, and the rules run on the merged result, so a field that was not sent is
 * checked too. Complaints are gathered by field and thrown together at the end. For models,
 * skills, knowledge, credentials and servers, the question whether something is still open to the
 * agent is asked only for what the agent did not hold before.
 */
import type { AgentFields, AgentSavePayload } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { AI_MODEL_KEY_ROWS } from '@velmora/core/ai-agent/settings/models/model-picks';
import { mailboxOf, toolReferenceKey } from '@velmora/core/ai-agent/settings/tools/tool-references';
import { invalid } from '../../../../kit/refusal';
import type { Site } from '../../../../kit/site';
import { MODELS } from '../../agent-directory/models';
import { credentialsOfAgent } from '../../../credentials/credential-kind';
import type { CustomAgentRow } from './agent-kind';
import { mayReadPage, MOST_KNOWLEDGE_PAGES } from './agent-knowledge';
import { serverGrants } from './agent-tools';

export const NAME_COMPLAINT = '名稱要有 1 到 50 個字。';

/**
 * Spaces around the name count towards the 50.
 */
export const isAgentName = (name: string) => name.trim() !== '' && name.length <= 50;

/** Returns the fields to store, or throws a 422. What the agent already uses may stay, even if no longer offered. */
export function checkedAgentFields(site: Site, agent: CustomAgentRow, body: AgentSavePayload): AgentFields {
  // The four keys taken out here are not fields of an agent, and would otherwise end up in the
  // stored row.
  const { shared_as_template: _shared, grants: _grants, owner_id: _owner, place: _place, ...changed } = body;
  const before = agent.fields;
  const sent = { ...before, ...changed };
  const errors: Record<string, string[]> = {};
  // The first complaint about a key stays, so the order of the checks decides which message the
  // person sees.
  const refuse = (isWrong: boolean, key: string, message: string) => {
    if (isWrong) errors[key] ??= [message];
  };
  const added = (key: 'models' | 'skills' | 'knowledge') =>
    sent[key].filter((id) => !before[key].includes(id));
  // An empty id means no credential and passes. The id already held in that place passes even if
  // its grant is gone; another id must be among the agent's credentials of this kind.
  const isForeign = (kind: string, id: string | null, held?: string | null) =>
    !!id &&
    id !== held &&
    !credentialsOfAgent(site, agent.id, kind).some((credential) => credential.id === id);

  refuse(!isAgentName(sent.name), 'name', NAME_COMPLAINT);
  refuse(sent.description.length > 255, 'description', '一句話介紹最多 255 個字。');
  refuse(sent.instructions.trim() === '', 'instructions', '請填寫指示。');
  refuse(sent.starter_prompts.length > 4, 'starter_prompts', '範例提問最多 4 個。');
  sent.starter_prompts.forEach((prompt, at) =>
    refuse(prompt.length > 200, `starter_prompts.${at}`, '範例提問最多 200 個字。'),
  );
  // Refuses 0, negative numbers, fractions such as 2.5 and NaN.
  const budget = sent.task_point_budget;
  refuse(!Number.isInteger(budget) || budget < 1, 'task_point_budget', '點數上限要是 1 以上的整數。');

  refuse(sent.models.length === 0, 'models', '請至少勾選一個模型。');
  refuse(
    added('models').some((word) => !MODELS.some(({ value }) => value === word)),
    'models',
    '這個模型已經不再提供。',
  );
  for (const { lab, column } of AI_MODEL_KEY_ROWS)
    refuse(isForeign(lab, sent[column], before[column]), column, '這把金鑰沒有開放給這個 AI Agent。');
  for (const [type, id] of Object.entries(sent.tool_accounts))
    refuse(
      isForeign(type, id, before.tool_accounts[type]),
      `tool_accounts.${type}`,
      '這個帳號沒有開放給這個 AI Agent。',
    );

  // Gets the skills as sent, not the stored ones, so repeated keys are judged on the new list.
  const picks = site.services.customAgents.picksOf(agent.id, sent.skills);
  refuse(
    picks.some(({ repeated }) => repeated),
    'skills',
    '同一個 AI Agent 不能有兩個代號相同的技能。',
  );
  // An added skill must be found and must count. An unknown id is missing from `picks`, so it is
  // refused as well.
  refuse(
    added('skills').some((id) => !picks.some((pick) => pick.id === id && pick.counts)),
    'skills',
    '這個技能沒有開放給這個 AI Agent。',
  );
  refuse(
    sent.knowledge.length > MOST_KNOWLEDGE_PAGES,
    'knowledge',
    `知識最多 ${MOST_KNOWLEDGE_PAGES} 個文檔。`,
  );
  refuse(
    added('knowledge').some((id) => !mayReadPage(site, agent, id)),
    'knowledge',
    '這個文檔沒有開放給這個 AI Agent。',
  );

  const tools = sent.tools.map((tool, at) => {
    // Tools are matched by reference, not by position, so reordering them does not make a tool
    // new.
    const held = before.tools.find((each) => toolReferenceKey(each) === toolReferenceKey(tool));
    refuse(
      !held && !!tool.server && !serverGrants(site, tool.server, agent.id),
      `tools.${at}`,
      '這個 MCP 伺服器沒有開放給這個 AI Agent。',
    );
    // Checked for held tools too, so switching to another mailbox needs a grant even if the tool
    // itself stays.
    refuse(
      isForeign('mail', mailboxOf(tool), held && mailboxOf(held)),
      `tools.${at}.options`,
      '這個信箱沒有開放給這個 AI Agent。',
    );
    // If the request contains no options for a tool, the stored ones stay.
    return tool.options || !held?.options ? tool : { ...tool, options: held.options };
  });

  if (Object.keys(errors).length > 0) throw invalid(errors);
  // `tools` comes after the spread, so that the list with the kept options replaces the one that
  // was sent.
  return { ...sent, name: sent.name.trim(), tools };
}
