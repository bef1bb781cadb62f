/*
 * Fills the general row panel with the words, the actions and the form of a skill. The subject of
 * the binding decides what is shown: a saved skill gets its history and, if allowed, a delete
 * button. That button only calls `askDelete` on the panel store, and `RowPanel` has the texts for
 * the question and for the note afterwards.
 */
import { DELETE_LABEL } from '@velmora/core/ai-agent/settings/lists/list-words';
import { subjectRow } from '@velmora/core/ai-agent/settings/lists/row-subject';
import type { AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import {
  DELETE_SKILL_TITLE,
  NEW_SKILL_TITLE,
  SKILL_DELETED_TITLE,
  skillDeletedNote,
  skillDeleteQuestion,
  skillEmptyPanelWords,
  skillPanelTitle,
} from '@velmora/core/ai-agent/settings/skills/skill-words';
import type { SkillBinding } from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import { Button } from '@velmora/ui/button/button';
import { RowPanel } from '../row-panel';
import { SkillForm } from './skill-form';
import { SkillHistory } from './skill-history';

export interface SkillPanelProps {
  binding: SkillBinding;
  /** Whether the person may create skills. */
  canManage: boolean;
  onCreate(): void;
  onCancelNew(): void;
  onOpenMobileSidebar(): void;
}

export function SkillPanel({
  binding,
  canManage,
  onCreate,
  onCancelNew,
  onOpenMobileSidebar,
}: SkillPanelProps) {
  // Without a saved row there are no actions, so nothing here can ask for a deletion.
  const skill = subjectRow(binding.subject);

  return (
    <RowPanel
      binding={binding}
      title={skillPanelTitle(binding.subject)}
      actions={skill && <SkillActions key={skill.id} skill={skill} binding={binding} />}
      emptyWords={skillEmptyPanelWords(canManage)}
      create={canManage ? { label: NEW_SKILL_TITLE, onClick: onCreate } : null}
      deleteQuestion={{ title: DELETE_SKILL_TITLE, message: skillDeleteQuestion(skill?.key ?? '') }}
      deletedNote={{
        title: SKILL_DELETED_TITLE,
        // The note is worded from the answer to the deletion, so its text cannot be prepared
        // earlier.
        messageOf: (answer) => skillDeletedNote(answer.agents_naming_key),
      }}
      onOpenMobileSidebar={onOpenMobileSidebar}
    >
      <SkillForm binding={binding} onCancelNew={onCancelNew} />
    </RowPanel>
  );
}

/**
 * `SkillPanel` sets the id of the skill as the `key`, so picking another skill mounts these
 * actions anew, and an open history does not carry over. `can_delete` is separate from the right
 * to edit: an editor can save and still has no delete button.
 */
function SkillActions({ skill, binding }: { skill: AgentSkill; binding: SkillBinding }) {
  return (
    <div className="flex shrink-0 items-center gap-2">
      <SkillHistory skill={skill} binding={binding} />
      {skill.can_delete && (
        <Button variant="danger-link" onClick={binding.panel.getState().askDelete}>
          {DELETE_LABEL}
        </Button>
      )}
    </div>
  );
}
