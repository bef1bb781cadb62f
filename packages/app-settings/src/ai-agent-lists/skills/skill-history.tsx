/*
 * Shows the history of one skill in the shared dialog. The skill's id gives the address that the
 * dialog works with, and each record that the dialog hands back is turned into fields for display.
 */
import { HistoryDialog } from '@velmora/app-shared/history/history-dialog';
import { HistoryFields } from '@velmora/app-shared/history/history-fields';
import { skillHistoryFields } from '@velmora/core/ai-agent/settings/skills/skill-panel';
import { agentSkillAddress, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import type { WholeHistoryRecord } from '@velmora/core/history/history-record';

export interface SkillHistoryProps {
  skill: AgentSkill;
  canRestore: boolean;
  dirty: boolean;
  onRestored(): void;
  onClose(): void;
}

/**
 * Everything but `skill` goes to the dialog as it is, so `canRestore`, `dirty` and the callbacks
 * need no handling here.
 */
export function SkillHistory({ skill, ...dialog }: SkillHistoryProps) {
  return (
    <HistoryDialog
      {...dialog}
      basePath={agentSkillAddress(skill.id)}
      renderRecord={(record) => <SkillHistoryContent record={record} />}
    />
  );
}

function SkillHistoryContent({ record }: { record: WholeHistoryRecord }) {
  return <HistoryFields fields={skillHistoryFields(record)} testId="skill-history-content" />;
}
