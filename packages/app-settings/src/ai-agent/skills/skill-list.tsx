/*
 * Shows the skills in a list grouped by place, each with its "/" command as the name and its label
 * as the note. A row without the right to edit is marked as read-only.
 */
import { type Read } from '@velmora/core/async/read';
import { PlaceGroupedList } from '../place-grouped-list';
import { SKILL_FOLD_PREFIX } from '@velmora/core/ai-agent/settings/lists/list-words';
import type { AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { RowLines } from '../row-lines';

export interface SkillListProps {
  skills: readonly AgentSkill[];
  projects: readonly PlaceProject[];
  activeSkillId: string | null;
  loading: boolean;
  /**
   * The value is `unknown` because the rows themselves arrive through `skills`.
   */
  read: Read<unknown>;
  onSelect(skill: AgentSkill): void;
}

export function SkillList({ skills, activeSkillId, ...list }: SkillListProps) {
  return (
    <PlaceGroupedList
      {...list}
      rows={skills}
      activeId={activeSkillId}
      testPrefix="skill"
      storagePrefix={SKILL_FOLD_PREFIX}
      renderRow={({ key, label, can_edit }) => (
        <RowLines name={`/${key}`} note={label} readonly={!can_edit} testPrefix="skill" />
      )}
    />
  );
}
