/*
 * Draws the form for a new personal token: a name, the scopes and a lifetime. The draft, its
 * messages and the request live in `usePersonalTokenForm`, and the fields only report changes to
 * it. While a save runs, the dialog stays open and both buttons are disabled, because the response
 * carries a token that is shown just once.
 */
import {
  PERSONAL_TOKEN_ADD_LABEL,
  PERSONAL_TOKEN_CANCEL,
  PERSONAL_TOKEN_LIFETIME_LABEL,
  PERSONAL_TOKEN_NAME_LABEL,
  PERSONAL_TOKEN_NAME_PLACEHOLDER,
  PERSONAL_TOKEN_SCOPES_LABEL,
  PERSONAL_TOKEN_SUBMIT,
} from '@velmora/core/settings/api-access/api-access-words';
import {
  ACCESS_SCOPES,
  isPersonalTokenLifetime,
  PERSONAL_TOKEN_LIFETIMES,
  PERSONAL_TOKEN_NAME_MAX_LENGTH,
  startingPersonalTokenDraft,
} from '@velmora/core/settings/api-access/personal-token';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { PersonalTokenFormParts } from '@velmora/hooks/settings/api-access/personal-token-form-store';
import { usePersonalTokenForm } from '@velmora/hooks/settings/api-access/use-personal-token-form';
import { Button } from '@velmora/ui/button/button';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId } from 'react';
import { FailureLine } from '../failure-line';

/**
 * Taken from the type of the form store, so that the two callbacks cannot drift away from what the
 * hook expects.
 */
export type PersonalTokenFormDialogProps = Pick<PersonalTokenFormParts, 'onMade' | 'onClose'>;

export function PersonalTokenFormDialog({ onMade, onClose }: PersonalTokenFormDialogProps) {
  // `form` keeps the actions that are left over: `cancel`, `submit`, `rename`, `tick` and
  // `pickLifetime`.
  const { draft, messages, failure, saving, ...form } = usePersonalTokenForm({ onMade, onClose });
  // One id serves two elements. If it is `r1`, the name box gets `r1` and the form gets `r1form`.
  // The submit button sits in the footer, outside of the form element, and finds its form only by
  // that second id.
  const id = useId();

  // Unsaved work is found by comparing the draft with a fresh one, so a box that is ticked and
  // unticked again raises no question. Messages stand under their own field, while `failure`
  // concerns the whole request and stands last. The radio group reports a plain value, so it is
  // checked to be a known lifetime before it enters the draft; another value changes nothing.
  return (
    <ModalShell
      title={PERSONAL_TOKEN_ADD_LABEL}
      unsaved={!holdsSameData(draft, startingPersonalTokenDraft())}
      onClose={form.cancel}
      saving={saving}
      staysOpen={saving}
      footer={
        <>
          <Button variant="quiet" disabled={saving} onClick={form.cancel}>
            {PERSONAL_TOKEN_CANCEL}
          </Button>
          <Button type="submit" form={`${id}form`} disabled={saving}>
            {PERSONAL_TOKEN_SUBMIT}
          </Button>
        </>
      }
    >
      <form
        id={`${id}form`}
        className="space-y-5"
        onSubmit={(event) => {
          // Without this, the browser would send the form itself and load the page anew.
          event.preventDefault();
          void form.submit();
        }}
      >
        <Label label={PERSONAL_TOKEN_NAME_LABEL} htmlFor={id}>
          <TextInput
            id={id}
            autoComplete="off"
            maxLength={PERSONAL_TOKEN_NAME_MAX_LENGTH}
            placeholder={PERSONAL_TOKEN_NAME_PLACEHOLDER}
            value={draft.name}
            onChange={(name) => form.rename(String(name))}
          />
          <FailureLine words={messages.name ?? null} />
        </Label>
        <Label label={PERSONAL_TOKEN_SCOPES_LABEL} role="group" aria-label={PERSONAL_TOKEN_SCOPES_LABEL}>
          {ACCESS_SCOPES.map(({ value, label }) => (
            <CheckRow
              key={value}
              checked={draft.scopes[value]}
              onCheckedChange={(ticked) => form.tick(value, ticked)}
            >
              {label}
            </CheckRow>
          ))}
          <FailureLine words={messages.scopes ?? null} />
        </Label>
        <Label label={PERSONAL_TOKEN_LIFETIME_LABEL}>
          <RadioGroup
            aria-label={PERSONAL_TOKEN_LIFETIME_LABEL}
            options={PERSONAL_TOKEN_LIFETIMES}
            value={draft.lifetime}
            onValueChange={(value) => isPersonalTokenLifetime(value) && form.pickLifetime(value)}
          />
          <FailureLine words={messages.lifetime ?? null} />
        </Label>
        <FailureLine words={failure} />
      </form>
    </ModalShell>
  );
}
