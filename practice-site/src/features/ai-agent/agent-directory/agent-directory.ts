import type { PaletteSkill } from '@velmora/core/ai-agent/send-box/skill-palette';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { Site } from '../../../kit/site';
import { MODELS } from './models';

/** The Agents that a person may talk to: `site.services.agentDirectory`. */
export interface AgentDirectory {
  /** Returns the Default Agent first, then the site's other Agents, and then those of each source. */
  agentsOf(personId: string): OfferedAgent[];
  /** Without an `agentId`, returns the Default Agent. */
  agentOf(personId: string, agentId: string | null | undefined): OfferedAgent | undefined;
  skillsOf(personId: string, agentId: string): PaletteSkill[];
  /** Lets another feature's Agents and skills join. Call it in that feature's `start`. */
  addSource(source: AgentSource): void;
}

export interface AgentSource {
  agentsOf?(personId: string): OfferedAgent[];
  skillsOf?(personId: string, agentId: string): PaletteSkill[];
}

export const DEFAULT_AGENT_ID = 'a9e70000-0000-4000-8000-000000000000';

const COMMON = {
  supportedModels: MODELS,
  defaultModel: MODELS[0]!.value,
  isDefault: false,
  allowsConversation: true,
  allowsCoding: true,
};

const DEFAULT_AGENT = {
  id: DEFAULT_AGENT_ID,
  name: 'AI 助理',
  description: '什麼都可以問。',
  isDefault: true,
};

export function createAgentDirectory({ tables, services }: Site): AgentDirectory {
  const sources: AgentSource[] = [];

  const agentsOf = (personId: string): OfferedAgent[] =>
    [
      DEFAULT_AGENT,
      ...tables.siteAgents.all(),
      ...sources.flatMap((source) => source.agentsOf?.(personId) ?? []),
    ].map((agent) => ({ ...COMMON, ...agent }));

  return {
    agentsOf,
    agentOf: (personId, agentId) => agentsOf(personId).find(({ id }) => id === (agentId || DEFAULT_AGENT_ID)),
    skillsOf: (personId, agentId) => [
      ...services.agent
        .orders()
        .flatMap(({ skill, does }) => (skill ? [{ ...skill, description: does }] : [])),
      ...sources.flatMap((source) => source.skillsOf?.(personId, agentId) ?? []),
    ],
    addSource: (source) => void sources.push(source),
  };
}
