/*
 * Tells which skills an agent has picked and which it may pick. The skills come from a source that
 * is handed in later through `offerSkills`; until then there are none, and nothing is granted.
 */
import type { AgentSkillChoices } from '@velmora/core/ai-agent/settings/agents/skill-picks';
import type { Site } from '../../../../kit/site';

export interface SkillForAgents {
  id: string;
  key: string;
  label: string;
  description: string;
  projectId: string | null;
  trashed: boolean;
}

export interface SkillSource {
  all(): SkillForAgents[];
  grants(skillId: string, agentId: string): boolean;
}

export type AgentSkills = ReturnType<typeof createAgentSkills>;

/** The skills that agents may pick: `site.services.customAgents`. The skills' feature calls `offerSkills` as it starts. */
export function createAgentSkills({ tables }: Site) {
  // The functions below read this variable at each call, so a new source takes effect at once.
  let source: SkillSource = { all: () => [], grants: () => false };

  const described = ({ projectId, ...skill }: SkillForAgents) => {
    const project = tables.projects.get(projectId ?? '');
    return { ...skill, project: project ? { name: project.name } : null };
  };

  /** If two of the picked skills have the same key, the first one counts. */
  function picksOf(
    agentId: string,
    ids: readonly string[] = tables.customAgents.get(agentId)?.fields.skills ?? [],
  ) {
    // Keeps the order of `ids`, which decides which of two equal keys counts. Ids that the source
    // does not know are dropped.
    const skills = ids.flatMap((id) => source.all().filter((skill) => skill.id === id));
    return skills.map((skill) => {
      // Trashed skills neither repeat nor block. If three picks share a key and the first is
      // trashed, the second can count and the third is repeated.
      const repeated =
        !skill.trashed && skills.find(({ key, trashed }) => !trashed && key === skill.key) !== skill;
      return {
        ...described(skill),
        repeated,
        counts: !skill.trashed && !repeated && source.grants(skill.id, agentId),
      };
    });
  }

  return {
    offerSkills: (offered: SkillSource) => void (source = offered),
    picksOf,
    choicesOf: (agentId: string): AgentSkillChoices => ({
      picked: picksOf(agentId),
      offered: source
        .all()
        .filter(({ id, trashed }) => !trashed && source.grants(id, agentId))
        .map(described),
    }),
  };
}
