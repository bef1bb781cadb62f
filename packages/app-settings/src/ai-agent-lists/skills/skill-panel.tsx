/*
 * Fills the shared row panel for one skill. The binding steers it: its subject yields the skill,
 * and its panel store holds the unsaved flag, the note about a deletion and the functions that
 * change them. The actions are rendered only while the subject yields a skill, and they own the
 * history dialog. After a restore, that dialog leads back to the panel store through a fresh read
 * of the skills.
 */
import { useQueryClient } from '@tanstack/react-query';
import { DELETE_LABEL, GOT_IT_LABEL } from '@velmora/core/ai-agent/settings/lists/list-words';
import { skillPanelTitle, subjectSkill } from '@velmora/core/ai-agent/settings/skills/skill-panel';
import type { AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import {
  DELETE_SKILL_TITLE,
  NEW_SKILL_TITLE,
  SKILL_DELETED_TITLE,
  skillDeletedNote,
  skillDeleteQuestion,
  skillEmptyPanelWords,
} from '@velmora/core/ai-agent/settings/skills/skill-words';
import { HISTORY_TITLE } from '@velmora/core/history/history-rules';
import type { SkillBinding } from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import { reloadAgentSkills } from '@velmora/hooks/ai-agent/settings/skills/use-agent-skills';
import { Button } from '@velmora/ui/button/button';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useState } from 'react';
import { useStore } from 'zustand';
import { RowPanel } from '../row-panel';
import { SkillForm } from './skill-form';
import { SkillHistory } from './skill-history';

export interface SkillPanelProps {
  binding: SkillBinding;
  /** The reader may make skills. */
  canManage: boolean;
  onCreate(): void;
  onCancelNew(): void;
  onOpenMobileSidebar(): void;
}

export function SkillPanel({ binding, canManage, onCreate, onCancelNew, onOpenMobileSidebar }: SkillPanelProps) {
  // The subject may yield no skill. Then the actions are left out and the delete question is built
  // with an empty key.
  const skill = subjectSkill(binding.subject);
  const deletedNote = useStore(binding.panel, (state) => state.deletedNote);
  // A function of the store is taken once without a subscription; only the note itself has to
  // trigger a render.
  const { closeDeletedNote } = binding.panel.getState();

  return (
    <>
      <RowPanel
        binding={binding}
        title={skillPanelTitle(binding.subject)}
        actions={skill && <SkillActions key={skill.id} skill={skill} binding={binding} />}
        emptyWords={skillEmptyPanelWords(canManage)}
        create={canManage ? { label: NEW_SKILL_TITLE, onClick: onCreate } : null}
        deleteQuestion={{ title: DELETE_SKILL_TITLE, message: skillDeleteQuestion(skill?.key ?? '') }}
        onOpenMobileSidebar={onOpenMobileSidebar}
      >
        <SkillForm binding={binding} onCancelNew={onCancelNew} />
      </RowPanel>
      {deletedNote && (
        <ConfirmDialog
          open
          title={SKILL_DELETED_TITLE}
          message={skillDeletedNote(deletedNote.answer.agents_naming_key)}
          confirmLabel={GOT_IT_LABEL}
          onConfirm={closeDeletedNote}
          onCancel={closeDeletedNote}
        />
      )}
    </>
  );
}

/**
 * Mounted with the skill's id as its key. Without that, an open history dialog would stay open
 * when another skill is selected, and show that one's history.
 */
function SkillActions({ skill, binding: { panel, reports } }: { skill: AgentSkill; binding: SkillBinding }) {
  const client = useQueryClient();
  const dirty = useStore(panel, (state) => state.dirty);
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  const { askDelete, restored } = panel.getState();

  // The response to a restore does not hold the skill.
  async function readBack(): Promise<void> {
    // The whole list is read again and the skill is picked from it by id, so the cached list and
    // the panel both get the restored state.
    const row = (await reloadAgentSkills(client)).find(({ id }) => id === skill.id);
    // If the skill is no longer in the list, there is no row to hand over and the panel is left as
    // it is.
    if (row) restored(row, reports);
  }

  return (
    <div className="flex shrink-0 items-center gap-2">
      <Button variant="quiet" size="toolbar" onClick={() => setHistoryOpen(true)}>
        {HISTORY_TITLE}
      </Button>
      {skill.can_delete && (
        <Button variant="danger-link" onClick={askDelete}>
          {DELETE_LABEL}
        </Button>
      )}
      {isHistoryOpen && (
        <SkillHistory
          skill={skill}
          canRestore={skill.can_edit}
          dirty={dirty}
          onRestored={() => void readBack()}
          onClose={() => setHistoryOpen(false)}
        />
      )}
    </div>
  );
}
