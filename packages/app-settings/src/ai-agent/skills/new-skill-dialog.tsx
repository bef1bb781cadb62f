/*
 * Asks whether a new skill starts blank or from a shared template, and passes the answer on
 * through the callbacks in `reports`. The picked card, the running read and its error are held by
 * `useNewSkillStart`, while the cards come from a query of their own. 下一步 calls `start.next()`. If
 * the template cannot be read, the dialog stays open with the error in its footer, and a second
 * press tries again.
 */
import { CANCEL_LABEL } from '@velmora/core/ai-agent/settings/lists/list-words';
import type { SkillTemplateCard } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import {
  NEW_SKILL_BLANK_NOTE,
  NEW_SKILL_NEXT,
  NEW_SKILL_QUESTION,
  NEW_SKILL_READING,
  NEW_SKILL_TITLE,
  skillCardTitle,
} from '@velmora/core/ai-agent/settings/skills/skill-words';
import { mapRead, readOf } from '@velmora/core/async/read';
import { reportSharedSkillTemplate } from '@velmora/core/report/report-requests';
import { TEMPLATES_LOAD_FAILED } from '@velmora/core/template/template-words';
import {
  useNewSkillStart,
  type NewSkillStartReports,
} from '@velmora/hooks/ai-agent/settings/skills/use-new-skill-start';
import {
  sharedSkillTemplatesKey,
  useSharedSkillTemplates,
} from '@velmora/hooks/ai-agent/settings/skills/use-shared-skill-templates';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { StartCardPicker } from '../start-card-picker';

/** The dialog 新增技能. It only fills in the form, and the skill is created when that is first saved. */
export function NewSkillDialog({ onCancel, ...reports }: NewSkillStartReports & { onCancel: () => void }) {
  // Below, `readOf` adds the words for a failed load, and `mapRead` then takes the cards out of
  // the `data` of the answer.
  const templates = useSharedSkillTemplates();
  // The hook never gets `onCancel`: 取消 and closing the dialog go straight to the caller. While
  // `reading` is set, 下一步 is disabled, but the cards can still be picked. Picking another card
  // then makes the late answer of the first one ineffective.
  const start = useNewSkillStart(reports);

  return (
    <ModalShell
      title={NEW_SKILL_TITLE}
      onClose={onCancel}
      // After 取消 the form is unmounted, and the focus returns to the button that opened the dialog.
      focusNext={() => document.querySelector<HTMLElement>('#skill-form input')}
      widthClass="max-w-4xl"
      footer={
        <>
          {/* At this position the error is always visible, however far the cards are scrolled. */}
          {start.error && (
            <StatusText tone="error" size="xs" role="alert" className="mr-auto self-center">
              {start.error}
            </StatusText>
          )}
          <Button variant="quiet" onClick={() => onCancel()}>
            {CANCEL_LABEL}
          </Button>
          <Button disabled={start.reading} onClick={() => void start.next()}>
            {start.reading ? NEW_SKILL_READING : NEW_SKILL_NEXT}
          </Button>
        </>
      }
    >
      <StartCardPicker<SkillTemplateCard>
        question={NEW_SKILL_QUESTION}
        blankNote={NEW_SKILL_BLANK_NOTE}
        testPrefix="new-skill"
        templates={mapRead(
          readOf(templates, () => TEMPLATES_LOAD_FAILED),
          ({ data }) => data,
        )}
        cardsKey={sharedSkillTemplatesKey()}
        pickedId={start.pickedId}
        titleOf={skillCardTitle}
        report={reportSharedSkillTemplate}
        onPick={({ id }) => start.pick(id)}
        onPickBlank={start.pickBlank}
      />
    </ModalShell>
  );
}
