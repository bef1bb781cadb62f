/*
 * Builds what a client reads about custom agents, from the stored row and the rights of the person
 * who asks. agentAnswerOf makes the full record of one agent, agentListOf makes it for the agents
 * that the person may view, and offeredAgentsOf reduces that list to what the chat needs.
 */
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { Site } from '../../../../kit/site';
import { placeFieldsOf } from '../../../../shared/permission/places';
import { MODELS } from '../../agent-directory/models';
import { agentRights, agentTemplates } from './agent-kind';

/**
 * The id must exist. The view right is not checked here; agentListOf filters by it before calling.
 */
export function agentAnswerOf(site: Site, personId: string, id: string): CustomAgent {
  const row = site.tables.customAgents.get(id)!;
  // Models that the agent still holds but MODELS no longer lists. They stay visible as choices
  // that are not allowed: with MODELS a and b, an agent holding b and c gets a and b allowed, and
  // c not.
  const retired = row.fields.models.filter((word) => !MODELS.some(({ value }) => value === word));
  return {
    ...row.fields,
    ...placeFieldsOf(site, personId, row),
    id,
    updated_at: row.updatedAt,
    model_choices: [
      ...MODELS.map(({ value, label, description = '' }) => ({
        value,
        label,
        description,
        lab: 'practice',
        allowed: true,
      })),
      ...retired.map((value) => ({ value, label: value, description: '', lab: 'practice', allowed: false })),
    ],
    can_edit: agentRights.may(site, personId, id, 'edit'),
    can_delete: row.ownerId === personId,
    can_share: row.ownerId === personId,
    permissions: agentRights.addressFor(site, personId, id),
    shared_as_template: agentTemplates.isShared(site, id),
    template_source: agentTemplates.sourceOf(site, personId, id),
    template_numbers: agentTemplates.numbersOf(site, personId, id),
  };
}

export function agentListOf(site: Site, personId: string): CustomAgent[] {
  return site.tables.customAgents
    .all()
    .filter(({ id }) => agentRights.may(site, personId, id, 'view'))
    .map(({ id }) => agentAnswerOf(site, personId, id))
    .sort(byName);
}

/** The agents as the chat names them: those of the person's projects, then 我的, then 分享. */
export function offeredAgentsOf(site: Site, personId: string): OfferedAgent[] {
  // Membership is tested first, so a person's own agent in a project of theirs ranks as the
  // project's.
  const rankOf = (agent: CustomAgent) => (agent.reader_is_member ? 0 : agent.is_mine ? 1 : 2);
  const tagOf = (agent: CustomAgent) => [agent.project?.name ?? '', '我的', '分享'][rankOf(agent)]!;
  // Sorting is stable, so agents with the same rank and tag keep the order by name from
  // agentListOf.
  return agentListOf(site, personId)
    .sort((one, other) => rankOf(one) - rankOf(other) || tagOf(one).localeCompare(tagOf(other), 'zh-TW'))
    .map((agent) => {
      // Follows the order of MODELS and drops retired models. If none is left, the default below
      // falls back to the first of MODELS.
      const supportedModels = MODELS.filter(({ value }) => agent.models.includes(value));
      return {
        id: agent.id,
        name: agent.name,
        description: agent.description,
        tag: tagOf(agent),
        starterPrompts: agent.starter_prompts,
        allowsConversation: agent.allows_conversation,
        allowsCoding: agent.allows_coding,
        supportedModels,
        defaultModel: (supportedModels[0] ?? MODELS[0]!).value,
      };
    });
}
