/*
 * Builds the form of one skill around a draft store that lives as long as the form is mounted.
 * `useRowForm` joins this store with the binding, and `RowForm` lays out the fields, the
 * permissions and the template controls. For a new skill, the dialog writes its answer into the
 * same store before it closes. A synced row goes back through `restoring` of the panel store.
 */
import { COMMON_PANE_TABS, railTabsOf } from '@velmora/core/ai-agent/settings/lists/rail-tabs';
import { subjectRow } from '@velmora/core/ai-agent/settings/lists/row-subject';
import { syncAgentSkillFromTemplate } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import {
  SKILL_GRANT_LIST_EMPTY,
  SKILL_SYNC_QUESTION,
  SKILL_TEMPLATE_SWITCH_NOTE,
} from '@velmora/core/ai-agent/settings/skills/skill-words';
import { useRowForm } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import {
  createSkillDraftStore,
  type SkillBinding,
} from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import { putSkillTemplateRating } from '@velmora/hooks/ai-agent/settings/skills/use-agent-skills';
import { sharedSkillTemplatesKey } from '@velmora/hooks/ai-agent/settings/skills/use-shared-skill-templates';
import { useState } from 'react';
import { useStore } from 'zustand';
import { SaveButton } from '@velmora/app-shared/question/save-button';
import { RowForm } from '../row-form';
import { RowTemplateSource } from '../row-template-source';
import { RowTemplateSwitch } from '../row-template-switch';
import { NewSkillDialog } from './new-skill-dialog';
import { SkillBasicPane } from './skill-basic-pane';

/** The form of one skill. For a new skill it is mounted below the dialog that asks for a template. */
export function SkillForm({ binding, onCancelNew }: { binding: SkillBinding; onCancelNew: () => void }) {
  // Null for a skill without a saved row. The dialog, the template switch, the template source and
  // the input of the key all depend on this value.
  const skill = subjectRow(binding.subject);
  // The initializer runs on the first render only. A later render with another `skill` object
  // keeps this store and what was typed in it.
  const [store] = useState(() => createSkillDraftStore(skill));
  // Also decided on mount. Nothing sets it back to true, so the dialog does not open a second time
  // in the same form.
  const [isChoosingStart, setChoosingStart] = useState(skill === null);
  const form = useRowForm(binding, store, store.getState());
  // An `errorLine` has priority over a failed read, which is shown only while this line is empty.
  const errorLine = useStore(store, (state) => state.errorLine);
  const { readonly } = form;

  return (
    <>
      <RowForm<'skill'>
        form={form}
        testPrefix="skill"
        railLabel="技能設定分頁"
        tabs={railTabsOf(form.panes, COMMON_PANE_TABS)}
        error={errorLine || form.readFailure}
        emptyNote={SKILL_GRANT_LIST_EMPTY}
        underPermissions={
          skill && (
            <RowTemplateSwitch
              store={store}
              note={SKILL_TEMPLATE_SWITCH_NOTE}
              numbers={skill.template_numbers}
              testId="skill-shared-as-template"
            />
          )
        }
        footer={<SaveButton type="submit" saving={form.saving} disabled={form.waitsForRead} />}
      >
        {skill && (
          <RowTemplateSource
            row={skill}
            cardsKey={sharedSkillTemplatesKey()}
            question={SKILL_SYNC_QUESTION}
            sync={syncAgentSkillFromTemplate}
            putRating={putSkillTemplateRating}
            readonly={readonly}
            store={store}
            onSynced={(row) => binding.panel.getState().restoring(binding.reports)(row)}
          />
        )}
        <SkillBasicPane skill={skill} readonly={readonly} store={store} />
      </RowForm>
      {isChoosingStart && (
        <NewSkillDialog
          onStart={(start) => {
            // The template fills the draft first, and then the dialog goes away. The blank card
            // skips this step, so the draft keeps the values with which the store was created.
            store.getState().startFrom(start);
            setChoosingStart(false);
          }}
          onBlank={() => setChoosingStart(false)}
          onCancel={onCancelNew}
        />
      )}
    </>
  );
}
