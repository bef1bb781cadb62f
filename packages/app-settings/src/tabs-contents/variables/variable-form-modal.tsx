/*
 * Shows the dialog in which a Variable is created or edited. useVariableForm holds the draft, the
 * errors and the state of the save, while the inputs pass their changes to its `edit` and the form
 * calls its `submit`. A new Variable gets a choice of places, but an existing one shows its place
 * as fixed text. Errors stand under their own field, and the failure of the save as a whole stands
 * below them all.
 */
import { ErrorLine } from '@velmora/app-shared/environments/error-line';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import type { VariableEdit } from '@velmora/core/settings/variables/variable-draft';
import type { VariablePlace } from '@velmora/core/settings/variables/variable-requests';
import {
  VARIABLE_NAME_MAX_LENGTH,
  variableExpressionOf,
} from '@velmora/core/settings/variables/variable-rules';
import {
  VARIABLE_CANCEL,
  VARIABLE_EDIT_TITLE,
  VARIABLE_EXPRESSION_LEAD,
  VARIABLE_NAME_LABEL,
  VARIABLE_NAME_PLACEHOLDER,
  VARIABLE_NEW_TITLE,
  VARIABLE_PLACE_LABEL,
  VARIABLE_SAVE,
  VARIABLE_VALUE_LABEL,
  VARIABLE_VALUE_NOTE,
} from '@velmora/core/settings/variables/variable-words';
import { useVariableForm } from '@velmora/hooks/settings/variables/use-variable-form';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { type SubmitEvent, useId } from 'react';

export interface VariableFormModalProps {
  places: readonly VariablePlace[];
  /** Null for a new Variable. */
  editing: VariableEdit | null;
  /**
   * The form has no `open` flag and is shown while it is mounted, so the parent must unmount it
   * when this is called.
   */
  onClose(): void;
}

export function VariableFormModal({ places, editing, onClose }: VariableFormModalProps) {
  // For a refusal that arrives after the form was closed, when there is no field left to show it
  // at.
  const onRefusedLate = useRefusalToast();
  // `edit` takes just the changed field, as in `edit({ place })`. The inputs show the draft and
  // keep no values of their own.
  const { draft, unsaved, edit, errors, maySave, saving, submit } = useVariableForm({
    places,
    editing,
    onClose,
    onRefusedLate,
  });
  // The save button is in the footer, outside the form element, and can submit only through
  // `form={id}`. The inputs add `-name` and `-value` to the same id, so their labels find them.
  const id = useId();

  return (
    <ModalShell
      title={editing ? VARIABLE_EDIT_TITLE : VARIABLE_NEW_TITLE}
      unsaved={unsaved}
      onClose={onClose}
      saving={saving}
      footer={
        <>
          <Button variant="quiet" disabled={saving} onClick={() => onClose()}>
            {VARIABLE_CANCEL}
          </Button>
          <Button type="submit" form={id} disabled={!maySave}>
            {VARIABLE_SAVE}
          </Button>
        </>
      }
    >
      <form
        id={id}
        className="flex flex-col gap-4"
        onSubmit={(event: SubmitEvent) => {
          // Without this the browser would send the form itself and load a new page. The save
          // button and Enter in the name field both arrive here, and while `maySave` is false the
          // disabled button stops Enter too, because browsers do not submit a form whose default
          // button is disabled.
          event.preventDefault();
          submit();
        }}
      >
        <Label label={VARIABLE_PLACE_LABEL}>
          {editing ? (
            <p className="text-sm">{editing.placeLabel}</p>
          ) : (
            <RadioGroup
              aria-label={VARIABLE_PLACE_LABEL}
              options={places}
              value={draft.place}
              onValueChange={(place) => edit({ place })}
            />
          )}
          <ErrorLine words={errors.fields.place} />
        </Label>
        <Label label={VARIABLE_NAME_LABEL} htmlFor={`${id}-name`}>
          <TextInput
            id={`${id}-name`}
            autoComplete="off"
            spellCheck={false}
            maxLength={VARIABLE_NAME_MAX_LENGTH}
            placeholder={VARIABLE_NAME_PLACEHOLDER}
            value={draft.name}
            onChange={(name) => edit({ name: String(name) })}
          />
          <ErrorLine words={errors.fields.name} />
          <StatusText size="xs">
            {VARIABLE_EXPRESSION_LEAD}
            <code className="font-mono break-all">{variableExpressionOf(draft.name)}</code>
          </StatusText>
        </Label>
        <Label label={VARIABLE_VALUE_LABEL} htmlFor={`${id}-value`}>
          <Textarea id={`${id}-value`} rows={4} value={draft.value} onChange={(value) => edit({ value })} />
          <ErrorLine words={errors.fields.value} />
          <StatusText size="xs">{VARIABLE_VALUE_NOTE}</StatusText>
        </Label>
        <ErrorLine words={errors.failure} />
      </form>
    </ModalShell>
  );
}
