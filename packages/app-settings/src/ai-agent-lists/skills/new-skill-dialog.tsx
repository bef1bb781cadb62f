/*
 * Lets the user start a new skill from a blank card or from a shared template. The start hook
 * holds the pick, the reading state and the error, and reports onward when the user goes on. The
 * template query fills the picker, and the card actions add a menu to each card and bring their
 * own dialogs. A null pick stands for the blank card, which is therefore the picked one whenever
 * no template is.
 */
import { TemplateCard } from '@velmora/app-shared/template/template-card';
import { TemplateCardPicker } from '@velmora/app-shared/template/template-card-picker';
import { useTemplateCardActions } from '@velmora/app-shared/template/use-template-card-actions';
import { BLANK_CARD_NAME, CANCEL_LABEL } from '@velmora/core/ai-agent/settings/lists/list-words';
import {
  NEW_SKILL_BLANK_NOTE,
  NEW_SKILL_NEXT,
  NEW_SKILL_QUESTION,
  NEW_SKILL_READING,
  NEW_SKILL_TITLE,
  skillCardTitle,
} from '@velmora/core/ai-agent/settings/skills/skill-words';
import { reportSharedSkillTemplate } from '@velmora/core/report/report-requests';
import { useNewSkillStart, type NewSkillStartReports } from '@velmora/hooks/ai-agent/settings/skills/use-new-skill-start';
import { sharedSkillTemplatesKey, useSharedSkillTemplates } from '@velmora/hooks/ai-agent/settings/skills/use-shared-skill-templates';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';

/** 新增技能. It only fills the form: the skill is made by the form's first 儲存. */
export function NewSkillDialog({ onCancel, ...reports }: NewSkillStartReports & { onCancel: () => void }) {
  const http = useHttpClient();
  const { data, isPending, isError } = useSharedSkillTemplates();
  // Gets all props except `onCancel`, which closes the dialog without involving the start hook.
  const start = useNewSkillStart(reports);
  // Undefined until the templates have arrived. The picker gets it together with the pending and
  // error flags and can tell these cases apart.
  const cards = data?.data;

  // Falls back to the blank card if the picked template belongs to the given owner. With card 7 of
  // owner 'a' picked, 'a' resets the pick, while 'b' leaves it alone.
  function dropPickOf(ownerId: string): void {
    // Without loaded cards, or with the blank card picked, nothing matches and the pick stays as
    // it is.
    if (cards?.some(({ id, owner_id }) => id === start.pickedId && owner_id === ownerId)) start.pickBlank();
  }
  // The menu rows and the dialogs come from this one call and belong together: the rows go to the
  // picker, and the dialogs are rendered after it, outside the label.
  const actions = useTemplateCardActions(dropPickOf, (id, body) => reportSharedSkillTemplate(http, id, body));

  return (
    <ModalShell
      title={NEW_SKILL_TITLE}
      onClose={onCancel}
      widthClass="max-w-4xl"
      footer={
        <>
          {/* Here it stays in view, however far the cards are scrolled. */}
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
      <Label label={NEW_SKILL_QUESTION}>
        <TemplateCardPicker
          cards={{ data: cards, isPending, isError }}
          cardsKey={sharedSkillTemplatesKey()}
          pickedId={start.pickedId}
          testPrefix="new-skill"
          titleOf={skillCardTitle}
          onPick={({ id }) => start.pick(id)}
          menuRowsOf={actions.rowsOf}
          leading={
            <TemplateCard
              picked={start.pickedId === null}
              title={BLANK_CARD_NAME}
              testPrefix="new-skill"
              data-test="new-skill-blank-card"
              onPick={start.pickBlank}
            >
              {NEW_SKILL_BLANK_NOTE}
            </TemplateCard>
          }
        />
      </Label>
      {actions.dialogs}
    </ModalShell>
  );
}
