/*
 * Plugs the agent directory into the practice site: it types the `siteAgents` rows and the
 * `agentDirectory` service, plants the seeded rows, and answers requests for the skills of one
 * Agent. The route asks the directory for the Agent first, then for the skills.
 */
import { paletteSkillsEndpoint } from '@velmora/core/ai-agent/requests/palette-skills-endpoint';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { defineFeature } from '../../../kit/feature';
import { found } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import { createAgentDirectory, type AgentDirectory } from './agent-directory';
import { SEEDED_AGENTS } from './seeded-agents';

declare module '../../../kit/feature' {
  interface SiteRows {
    /** The Agents offered to everybody. Models and allowances that a row leaves out are those of the Default Agent. */
    siteAgents: OfferedAgent;
  }
  interface SiteServices {
    agentDirectory: AgentDirectory;
  }
}

export default defineFeature({
  routes: [
    serve(paletteSkillsEndpoint, ({ person, params }, { services: { agentDirectory } }) => {
      // An empty `agentId` yields the Default Agent, which is why the skills are looked up by
      // `agent.id` and not by the parameter.
      const agent = found(agentDirectory.agentOf(person.id, params.agentId), '找不到這個 Agent。');
      return { data: agentDirectory.skillsOf(person.id, agent.id) };
    }),
  ],
  services: { agentDirectory: createAgentDirectory },
  seeds: {
    agents: {
      plant: ({ tables }) => Object.values(SEEDED_AGENTS).forEach((row) => tables.siteAgents.put(row)),
    },
  },
});
