import type { CredentialChoice } from '@velmora/core/ai-agent/settings/tools/credential-slots';
import type { Site } from '../../kit/site';
import type { Belonging } from '../../shared/permission/grantees';

/** A credential as an agent's form sees it. It holds no secret, and grants the agents that are kept with it. */
export interface AgentCredentialRow extends Belonging, CredentialChoice {
  /** A lab, "mail", or the type of a tool's account. */
  kind: string;
}

export function credentialsOf({ tables }: Site, agent: Belonging, kind: string): CredentialChoice[] {
  return tables.agentCredentials
    .where({ kind })
    .filter((credential) => isKeptWith(agent, credential))
    .map(({ id, name, status }) => ({ id, name, status }));
}

/** Both are in one project, or both are private things of one owner. */
export const isKeptWith = (one: Belonging, other: Belonging) =>
  one.projectId === other.projectId && (one.projectId !== null || one.ownerId === other.ownerId);
