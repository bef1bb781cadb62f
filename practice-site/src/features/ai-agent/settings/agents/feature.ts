/*
 * Serves the list, reading, creation, change, copying, template sync and deletion of custom
 * agents, and offers them to other services at start. Handlers that work on an existing agent get
 * it from `askedAgent`, which checks the right. New rows go through `addAgent`, changed fields
 * through `writeAgent` inside `agentHistory.track`, and answers about one agent come from
 * `agentAnswerOf`. Rights, history and template data are kept apart from the row under the same
 * id, so deletion clears each of them.
 */
import { agentEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import type { AgentFields } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { defineFeature } from '../../../../kit/feature';
import { invalid } from '../../../../kit/refusal';
import { serve } from '../../../../kit/serve';
import type { Site } from '../../../../kit/site';
import { placeOf, projectChoicesOf, projectsOf } from '../../../../shared/permission/places';
import { agentAnswerOf, agentListOf, offeredAgentsOf } from './agent-answers';
import {
  agentHistory,
  agentRights,
  agentTemplates,
  BLANK_AGENT,
  NO_CREDENTIALS,
  thisMinute,
  withoutOptions,
  writeAgent,
  type CustomAgentRow,
} from './agent-kind';
import { createAgentSkills, type AgentSkills } from './agent-skills';
import { checkedAgentFields, isAgentName, NAME_COMPLAINT } from './check-agent';
import { askedAgent, choiceRoutes } from './choice-routes';
import { customAgentsSeed } from './seed';

/**
 * Adds the table and the service to the site's types, so that `site.tables.customAgents` and
 * `site.services.customAgents` type-check here and in other features, such as the skills.
 */
declare module '../../../../kit/feature' {
  interface SiteRows {
    customAgents: CustomAgentRow;
  }
  interface SiteServices {
    customAgents: AgentSkills;
  }
}

/** The agents that people make in 設定. They answer by the same script as the site's own. */
export default defineFeature({
  routes: [
    ...agentRights.routes,
    ...agentHistory.routes,
    ...choiceRoutes,

    serve(agentEndpoints.list, ({ person }, site) => ({
      data: agentListOf(site, person.id),
      projects: projectsOf(site, person.id),
      can_manage: true,
    })),

    serve(agentEndpoints.read, (request, site) =>
      agentAnswerOf(site, request.person.id, askedAgent(site, request, 'view').id),
    ),

    serve(agentEndpoints.templates, ({ person }, site) => ({
      data: agentTemplates.cards(site, person.id),
      places: projectChoicesOf(site, person.id).map((projectId) => placeOf(site, projectId)),
      start: PRIVATE_PLACE,
    })),

    serve(agentEndpoints.create, ({ person, body }, site) => {
      const { name, place, shared_template_id: templateId } = body;
      if (!isAgentName(name)) return invalid({ name: [NAME_COMPLAINT] });
      // Later spreads win: a template's content goes over the blank agent and the requested name
      // goes over both, so a name inside the template's content never reaches the new agent.
      const make = (content: Partial<AgentFields> = {}) =>
        addAgent(site, person.id, place, { ...BLANK_AGENT, ...content, name });
      // Both branches give the new row's id. `adopt` receives a callback that makes the agent from
      // the template's content; without a template, `make()` falls back to empty content and the
      // agent starts blank.
      const { id } = templateId
        ? agentTemplates.adopt(site, person.id, templateId, ({ content }) => make(content))
        : make();
      return agentAnswerOf(site, person.id, id);
    }),

    serve(agentEndpoints.update, (request, site) => {
      const { person, body } = request;
      const agent = askedAgent(site, request, 'edit');
      // Worked out before the first of the writes below, so a body that this call refuses by
      // throwing changes nothing.
      const fields = checkedAgentFields(site, agent, body);
      // Only the owner may share a template, so this comes before `saveFields`, which may store another owner.
      if (body.shared_as_template !== undefined)
        agentTemplates.setShared(site, person.id, agent.id, body.shared_as_template);
      agentRights.saveFields(site, person.id, agent.id, body);
      // The write is passed as a callback, with the id of the person who makes it, so the history
      // decides when it runs. A direct `writeAgent` here would go past the history.
      agentHistory.track(site, agent.id, { personId: person.id }, () => writeAgent(site, agent.id, fields));
      return agentAnswerOf(site, person.id, agent.id);
    }),

    serve(agentEndpoints.duplicate, (request, site) => {
      // The right to view is enough, because the original is not changed: the copy belongs to the
      // person who asks and starts in their private place.
      const { fields } = askedAgent(site, request, 'view');
      // `NO_CREDENTIALS` must come after `fields` to override the original's credentials. The name
      // is cut to 46 characters before the four of （複本） are added, so a name of 50 gives a copy's
      // name of 50 again, and 估價助理 becomes 估價助理（複本）.
      const { id } = addAgent(site, request.person.id, PRIVATE_PLACE, {
        ...fields,
        ...NO_CREDENTIALS,
        name: `${fields.name.slice(0, 46)}（複本）`,
        tools: withoutOptions(fields.tools),
      });
      return agentAnswerOf(site, request.person.id, id);
    }),

    serve(agentEndpoints.templateSync, (request, site) => {
      const { id } = askedAgent(site, request, 'edit');
      const { content } = agentTemplates.latestFor(site, id);
      // A sync is written by the same tracked path as an edit, so it counts as a change by the
      // person who asked for it.
      agentHistory.track(site, id, { personId: request.person.id }, () => writeAgent(site, id, content));
      return agentAnswerOf(site, request.person.id, id);
    }),

    serve(agentEndpoints.remove, (request, site) => {
      const { id } = askedAgent(site, request, 'own');
      site.tables.customAgents.remove(id);
      agentRights.lists.remove(site, id);
      agentHistory.remove(site, id);
      agentTemplates.remove(site, id);
      // Deletion leaves the conversations alone: they still carry the removed agent's id, and the
      // answer only counts them.
      return { bound_conversations: site.tables.ai_conversations.where({ custom_agent_id: id }).length };
    }),
  ],
  services: { customAgents: createAgentSkills },
  seeds: { 'custom-agents': customAgentsSeed },
  start(site) {
    const { services, tables } = site;
    // Offered as a function, so the table is read at each call and agents made after the start are
    // included. The name lies inside `fields`, so it is lifted to the top of each entry.
    services.executors.offer('agent', () =>
      tables.customAgents.all().map((row) => ({ ...row, name: row.fields.name })),
    );
    services.projectThings.offer(agentRights.thingsOfProjects('AI Agent'));
    // `skillsOf` ignores the person and goes by the agent's picks. Returning an empty array to
    // `flatMap` drops the picks whose `counts` is not set, and the others are cut down to key,
    // label and description.
    services.agentDirectory.addSource({
      agentsOf: (personId) => offeredAgentsOf(site, personId),
      skillsOf: (_personId, agentId) =>
        services.customAgents
          .picksOf(agentId)
          .flatMap(({ counts, key, label, description }) => (counts ? [{ key, label, description }] : [])),
    });
  },
});

/**
 * The row is added inside the callback, where the belonging that `agentRights.create` passes in is
 * at hand. No id is given here; callers take it from the result.
 */
const addAgent = (site: Site, personId: string, place: string, fields: AgentFields) =>
  agentRights.create(site, personId, { place }, (belonging) =>
    site.tables.customAgents.add({ ...belonging, fields, updatedAt: thisMinute(site) }),
  );
