/*
 * Draws a form whose state lives in hooks. The places that this client offers go into
 * `useEnvironmentCreate`, which returns the fields, the GitHub pick, the setup texts, the errors
 * and the submit state. The current place decides which sections are drawn: a folder on the
 * computer, or setup texts in the cloud. Each section writes back through the setters it was
 * given, and a submit goes to `create.submit`, from where a created Environment reaches
 * `onCreated`.
 */
import { ENVIRONMENT_NAME_MAX_LENGTH } from '@velmora/core/ai-agent/environments/create/environment-create-form';
import { ENVIRONMENT_CREATE_WORDS as WORDS } from '@velmora/core/ai-agent/environments/create/environment-create-words';
import {
  type EnvironmentPlace,
  environmentPlaceLabel,
  isOnTheComputer,
} from '@velmora/core/ai-agent/environments/create/environment-places';
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useEnvironmentCreate } from '@velmora/hooks/ai-agent/environments/create/use-environment-create';
import type { EnvironmentFields } from '@velmora/hooks/ai-agent/environments/create/use-environment-fields';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useId } from 'react';
import { EnvironmentGitHubStart } from './environment-github-start';
import { EnvironmentSetupFields } from './environment-setup-fields';
import { ErrorLine } from './error-line';
import { useEnvironmentPlaces } from './use-environment-places';

export interface EnvironmentCreateDialogProps {
  /**
   * Passed on to `useEnvironmentCreate` as it is, so `undefined` is not turned into `false` here.
   */
  online?: boolean;
  /** Whether `onCreated` opens a place to write in. */
  opensPlace?: boolean;
  /** Must close the dialog. */
  onCreated(environment: Environment): void;
  /**
   * Called by the cancel button directly, without the question about unsaved input that
   * `ModalShell` can ask.
   */
  onClose(): void;
}

/** The dialog 建立環境. It creates an Environment on this computer or in the cloud. */
export function EnvironmentCreateDialog({
  online,
  opensPlace,
  onCreated,
  onClose,
}: EnvironmentCreateDialogProps) {
  const places = useEnvironmentPlaces();
  const { fields, gitHub, setup, errors, create } = useEnvironmentCreate({ places, onCreated, online });
  // With `null` there is neither a choice of place nor a folder or GitHub section. With a single
  // place the choice alone is left out, because there is nothing to choose.
  const { place } = fields;
  // The submit button is in the footer, outside the `<form>` element. Its `form` attribute with
  // this id is what connects the two; without it, a click would submit nothing.
  const formId = useId();
  const nameId = useId();

  // A picked folder or repository makes the dialog unsaved, but a typed name or setup text alone
  // does not. While `create.creating` is true, the shell is told that it is saving and the button
  // changes its label.
  return (
    <ModalShell
      title={WORDS.title}
      unsaved={fields.folder !== null || gitHub.repository !== null}
      onClose={onClose}
      saving={create.creating}
      opensPlace={opensPlace}
      footer={
        <>
          <Button variant="quiet" data-test="environment-create-cancel" onClick={() => onClose()}>
            {WORDS.cancel}
          </Button>
          <DisabledTooltip content={create.blockedBy}>
            <Button
              type="submit"
              form={formId}
              data-test="environment-create-submit"
              disabled={!create.maySubmit}
            >
              {create.creating ? WORDS.creating : WORDS.create}
            </Button>
          </DisabledTooltip>
        </>
      }
    >
      <form
        id={formId}
        data-test="environment-create-form"
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          // The browser would otherwise send the form itself and load the page again, which would
          // lose the dialog.
          event.preventDefault();
          // The button and Enter in the name field both arrive here. `create.maySubmit` only
          // disables the button, so the hook has to decide about the submit too.
          create.submit();
        }}
      >
        <Label label={WORDS.name} htmlFor={nameId}>
          <TextInput
            id={nameId}
            data-test="environment-create-name"
            autoComplete="off"
            maxLength={ENVIRONMENT_NAME_MAX_LENGTH}
            value={fields.name}
            onChange={(name) => fields.setName(String(name))}
          />
          <ErrorLine words={errors.name} testId="environment-create-name-error" />
        </Label>
        {place !== null && places.length > 1 && (
          <Label label={WORDS.place}>
            <RadioGroup
              aria-label={WORDS.place}
              value={place}
              onValueChange={(next) => fields.setPlace(next as EnvironmentPlace)}
              options={places.map((value) => ({
                value,
                label: environmentPlaceLabel(value),
                dataTest: `environment-create-place-${value}`,
              }))}
            />
          </Label>
        )}
        {place !== null && isOnTheComputer(place) && <FolderField fields={fields} error={errors.path} />}
        {place !== null && <EnvironmentGitHubStart gitHub={gitHub} repositoryError={errors.repository} />}
        {setup.inTheCloud && (
          <EnvironmentSetupFields value={setup.value} onChange={setup.change} errors={errors} />
        )}
        <ErrorLine words={errors.form} testId="environment-create-error" />
      </form>
    </ModalShell>
  );
}

/**
 * Drawn only for a place on the computer. While `fields.folder` is null, a note about a new folder
 * takes the place of the path, and there is no button to clear it. Picking is asynchronous and its
 * promise is dropped here, so the result shows up through `fields.folder` or as `error`. The path
 * goes through `toVisibleText` before it is shown.
 */
function FolderField({ fields, error }: { fields: EnvironmentFields; error: string | null }) {
  return (
    <Label label={WORDS.folder}>
      {fields.folder ? (
        <p data-test="environment-create-folder" className="font-mono text-xs wrap-anywhere">
          {toVisibleText(fields.folder.path)}
        </p>
      ) : (
        <StatusText size="xs">{WORDS.newFolderNote}</StatusText>
      )}
      <div className="flex gap-2">
        <Button
          variant="outline"
          data-test="environment-create-pick-folder"
          onClick={() => void fields.pickFolder()}
        >
          {WORDS.pickFolder}
        </Button>
        {fields.folder && (
          <Button variant="quiet" data-test="environment-create-clear-folder" onClick={fields.clearFolder}>
            {WORDS.clearFolder}
          </Button>
        )}
      </div>
      <ErrorLine words={error} testId="environment-create-path-error" />
    </Label>
  );
}
