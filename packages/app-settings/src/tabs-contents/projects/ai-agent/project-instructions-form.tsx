/*
 * The form edits two values of a project together: the text of the instructions and whether they
 * are used. The inline form hook derives both from the loaded settings, takes every edit, and
 * sends them through the save hook for this project. Permission to edit and the longest allowed
 * text come with the settings, and they decide what is disabled and whether a submit is carried
 * out.
 */
import { cn } from '@velmora/core/look/cn';
import type { AiAgentProjectSettings } from '@velmora/core/settings/project/ai-agent/ai-agent-settings';
import {
  canTypeInstructions,
  instructionsMaySave,
  instructionsTooLong,
  PROJECT_INSTRUCTIONS_LABEL,
  PROJECT_INSTRUCTIONS_NOTE,
  PROJECT_INSTRUCTIONS_SWITCH_LABEL,
  PROJECT_INSTRUCTIONS_SWITCH_NOTE,
  projectInstructionsFormOf,
  remainingCharacters,
  remainingCharactersLine,
} from '@velmora/core/settings/project/ai-agent/project-instructions';
import { useInlineForm } from '@velmora/hooks/form/use-inline-form';
import { useAiAgentProjectSettingsSave } from '@velmora/hooks/settings/project/ai-agent/ai-agent-settings-query';
import { CheckboxWithNote } from '@velmora/ui/form/choices/checkbox-with-note';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { useId } from 'react';
import { FailureLine } from '../../failure-line';
import { SaveRow } from '../../save-row';

/** The instructions for every AI agent that works in the project. */
export function ProjectInstructionsForm({
  projectId,
  settings,
}: {
  projectId: string;
  settings: AiAgentProjectSettings;
}) {
  const id = useId();
  const send = useAiAgentProjectSettingsSave(projectId);
  // The second argument turns the settings into the form's own values, so edits never touch the
  // settings that were passed in.
  const { form, edit, save, error, saved, saving } = useInlineForm(settings, projectInstructionsFormOf);
  // There may be no form values yet. This return must stay below the hooks, because React needs
  // the same hooks in the same order at every render.
  if (!form) return null;

  const { can_edit: canEdit, max_length: maxLength } = settings;
  // Each edit copies the form and replaces one of these two values. Switching off therefore keeps
  // the text, and typing keeps the switch.
  const { text, enabled } = form;
  // Text over the limit stays in the box, so the person can shorten it. It marks the box as
  // invalid, colours the count as an error and disables saving.
  const isTooLong = instructionsTooLong(text, maxLength);

  return (
    <form
      className="space-y-5"
      onSubmit={(event) => {
        event.preventDefault();
        // The submit checks all the conditions itself and does not depend on the state of the
        // button alone.
        if (instructionsMaySave({ canEdit, saving, text, maxLength })) void save(send);
      }}
    >
      <Label label={PROJECT_INSTRUCTIONS_LABEL} htmlFor={id}>
        <Textarea
          id={id}
          rows={12}
          aria-invalid={isTooLong}
          disabled={!canTypeInstructions(canEdit, enabled)}
          value={text}
          onChange={(words) => edit({ ...form, text: words })}
        />
        <StatusText size="xs">{PROJECT_INSTRUCTIONS_NOTE}</StatusText>
        {!enabled && (
          <StatusText size="xs" tone="warning">
            目前沒有啟用，這段話不會送給 AI。
          </StatusText>
        )}
        <StatusText size="xs" tone={isTooLong ? 'error' : 'muted'}>
          {remainingCharactersLine(remainingCharacters(text, maxLength), maxLength)}
        </StatusText>
      </Label>
      <div className={cn(!canEdit && 'opacity-60 *:cursor-not-allowed')}>
        <CheckboxWithNote
          title={PROJECT_INSTRUCTIONS_SWITCH_LABEL}
          note={PROJECT_INSTRUCTIONS_SWITCH_NOTE}
          checked={enabled}
          disabled={!canEdit}
          onCheckedChange={(on) => edit({ ...form, enabled: on })}
        />
      </div>
      <FailureLine words={error} />
      {canEdit && <SaveRow saved={saved} saving={saving} disabled={isTooLong} />}
    </form>
  );
}
