/*
 * Edits one Environment: its name, its allowances, its GitHub account and, where it has them, its
 * setup texts. The opened values are kept beside a draft, and typed setup texts are kept apart
 * from the ones read from the site, so a save can tell what the person changed. Submitting hands
 * both parts to one mutation. Its answer closes the form, puts refusal lines at the fields, or, if
 * the form has gone by then, becomes a toast.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { EnvironmentSetupFields } from '@velmora/app-shared/environments/environment-setup-fields';
import { ErrorLine } from '@velmora/app-shared/environments/error-line';
import { SetupRunView } from '@velmora/app-shared/environments/setup-run-view';
import { ENVIRONMENT_NAME_MAX_LENGTH } from '@velmora/core/ai-agent/environments/create/environment-create-form';
import {
  ENVIRONMENT_FORM_WORDS as WORDS,
  type EnvironmentEdit,
  environmentRefusalLines,
  NO_REFUSAL,
} from '@velmora/core/ai-agent/environments/environment-edit';
import {
  changedEnvironmentSetup,
  type SetupTexts,
  shownEnvironmentSetup,
  shownLastSetupRun,
} from '@velmora/core/ai-agent/environments/environment-setup';
import { ENVIRONMENT_SETUP_WORDS } from '@velmora/core/ai-agent/environments/environment-setup-words';
import { isFilledText } from '@velmora/core/text/is-filled-text';
import { readOf } from '@velmora/core/async/read';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { useEnvironmentSave } from '@velmora/hooks/ai-agent/environments/use-environment-save';
import { useEnvironmentSetup } from '@velmora/hooks/ai-agent/environments/use-environment-setup';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { type SubmitEvent, useId, useState } from 'react';
import { GitHubAccountField } from './github-account-field';

/**
 * The order here is the order on screen. A toggle appears if its value is not undefined, so an
 * allowance that is false still shows, switched off.
 */
const ALLOWANCES = ['allowWrites', 'allowCommands', 'allowRecordings'] as const;

export interface EnvironmentFormModalProps {
  address: string;
  /** The initial values. Only the fields that they contain are shown. */
  values: EnvironmentEdit;
  /**
   * Null means that this Environment has no setup texts, and their fields are left out.
   */
  setupAddress: string | null;
  onClose(): void;
}

export function EnvironmentFormModal({ address, values, setupAddress, onClose }: EnvironmentFormModalProps) {
  // `values` remains the baseline for the unsaved check and for the save, so the draft must never
  // be written back into it.
  const [draft, setDraft] = useState(values);
  // Holds just the fields that were typed in, laid over the texts read from the site. It can
  // therefore start empty before the read has finished.
  const [setupEdit, setSetupEdit] = useState<Partial<SetupTexts>>({});
  // Lines from a refusal stay visible during the next attempt, until another refusal replaces them
  // or the form closes.
  const [lines, setLines] = useState(NO_REFUSAL);
  const setup = useEnvironmentSetup(setupAddress);
  const save = useEnvironmentSave();
  const isMounted = useIsMounted();
  const showRefusal = useRefusalToast();
  const formId = useId();
  const nameId = useId();
  // A name of spaces counts as empty, and a running save blocks a second one.
  const maySave = draft.name.trim() !== '' && !save.isPending;
  // Undefined means that nothing differs from the texts that were read. Changing `npm install` to
  // `npm ci` and back leaves nothing to send.
  const changedSetup = changedEnvironmentSetup(setup.data, setupEdit);
  // Merges into the newest draft, so two changes made before the next render both survive.
  const change = (fields: Partial<EnvironmentEdit>) => setDraft((held) => ({ ...held, ...fields }));

  // The form stays usable for cancelling while the save runs, so whatever happens after the await
  // must first check that the form still exists.
  async function submit(event: SubmitEvent): Promise<void> {
    event.preventDefault();
    // Must come after `preventDefault`: otherwise a submission stopped here would make the browser
    // load the page anew.
    if (!maySave) return;
    const answer = await save.mutateAsync({
      address,
      form: { opened: values, draft },
      setup: changedSetup,
    });
    // Null stands for success; a refusal becomes lines sorted by field.
    const refused = answer.ok ? null : environmentRefusalLines(answer);
    // If this form is already closed, `onClose` would close the form of another Environment.
    if (!isMounted()) {
      // With the fields gone, the first line that has text speaks for the whole refusal. The toast
      // names the draft, such as 「網站」, so the person knows which save failed. A late success shows
      // nothing.
      const words = refused && Object.values(refused).find(isFilledText);
      if (words) showRefusal(lateRefusalOf(draft.name, words));
    } else if (refused) setLines(refused);
    else onClose();
  }

  return (
    <ModalShell
      title={WORDS.title}
      unsaved={!holdsSameData(draft, values) || changedSetup !== undefined}
      onClose={onClose}
      saving={save.isPending}
      footer={
        <>
          <Button variant="quiet" data-test="coding-environment-cancel" onClick={() => onClose()}>
            {WORDS.cancel}
          </Button>
          <Button type="submit" form={formId} data-test="coding-environment-save" disabled={!maySave}>
            {save.isPending ? WORDS.saving : WORDS.save}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        data-test="coding-environment-form"
        className="flex flex-col gap-4"
        onSubmit={(event: SubmitEvent) => void submit(event)}
      >
        <Label label={WORDS.name} htmlFor={nameId}>
          <TextInput
            id={nameId}
            autoComplete="off"
            maxLength={ENVIRONMENT_NAME_MAX_LENGTH}
            value={draft.name}
            onChange={(name) => change({ name: String(name) })}
          />
          <ErrorLine words={lines.name} testId="coding-environment-name-error" />
        </Label>
        <div className="flex flex-col items-start gap-3">
          {ALLOWANCES.map(
            (key) =>
              draft[key] !== undefined && (
                <label key={key} className="flex cursor-pointer items-center gap-2.5">
                  <Toggle
                    aria-label={WORDS[key]}
                    pressed={draft[key]}
                    onPressedChange={(isOn) => change({ [key]: isOn })}
                  />
                  {WORDS[key]}
                </label>
              ),
          )}
        </div>
        {draft.gitHubAccountId !== undefined && (
          <GitHubAccountField
            value={draft.gitHubAccountId}
            onChange={(gitHubAccountId) => change({ gitHubAccountId })}
          />
        )}
        <ReadFailed read={readOf(setup, () => ENVIRONMENT_SETUP_WORDS.notRead)} size="xs" />
        {setupAddress !== null && (
          <EnvironmentSetupFields
            value={shownEnvironmentSetup(setup.data, setupEdit)}
            onChange={(field, text) => setSetupEdit((held) => ({ ...held, [field]: text }))}
            errors={lines}
            disabled={!setup.data}
            underSetupScript={<SetupRunView shown={shownLastSetupRun(setup.data)} />}
          />
        )}
      </form>
    </ModalShell>
  );
}
