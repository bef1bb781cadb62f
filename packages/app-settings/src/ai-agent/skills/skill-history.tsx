/*
 * Connects the general row history to skills: it supplies the address, the way to read the skill
 * back after a restore, the line for the case that this read fails, and the fields that a record
 * shows.
 */
import { useQueryClient } from '@tanstack/react-query';
import { HistoryFields } from '@velmora/app-shared/history/history-fields';
import { skillHistoryFields } from '@velmora/core/ai-agent/settings/skills/skill-history-fields';
import { agentSkillAddress, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { SKILL_RESTORE_UNREAD } from '@velmora/core/ai-agent/settings/skills/skill-words';
import type { SkillBinding } from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import { rereadSkill } from '@velmora/hooks/ai-agent/settings/skills/use-agent-skills';
import { RowHistory } from '../row-history';

/**
 * `skill` has to be a saved one, because the address and the reading back both need its id.
 */
export function SkillHistory({ skill, binding }: { skill: AgentSkill; binding: SkillBinding }) {
  const client = useQueryClient();
  return (
    <RowHistory
      binding={binding}
      basePath={agentSkillAddress(skill.id)}
      testPrefix="skill"
      readBack={() => rereadSkill(client, skill.id)}
      unreadLine={SKILL_RESTORE_UNREAD}
      renderRecord={(record) => (
        <HistoryFields fields={skillHistoryFields(record)} testId="skill-history-content" />
      )}
    />
  );
}
