import {
  PERSONAL_CODE_LABEL,
  PERSONAL_CODE_MAX_LENGTH,
  PERSONAL_CODE_RENAMES,
} from '@velmora/core/settings/account/personal-code';
import { CODE_RULE, SAVE_LABEL, SAVED_NOTE, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import { usePersonalCodeForm } from '@velmora/hooks/settings/account/use-personal-code-form';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-input';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useId } from 'react';
import { FailureLine } from '../failure-line';

export function PersonalCodeForm() {
  const id = useId();
  const form = usePersonalCodeForm();

  return (
    <form
      className="space-y-2"
      onSubmit={(event) => {
        event.preventDefault();
        form.submit();
      }}
    >
      <Label label={PERSONAL_CODE_LABEL} htmlFor={id}>
        {form.loading ? (
          <Skeleton rows={1} />
        ) : (
          <TextInput
            id={id}
            maxLength={PERSONAL_CODE_MAX_LENGTH}
            autoComplete="off"
            spellCheck={false}
            value={form.text}
            onChange={(value) => form.type(String(value))}
          />
        )}
      </Label>
      <div className="space-y-1">
        <StatusText size="xs">{CODE_RULE}</StatusText>
        <StatusText size="xs">{PERSONAL_CODE_RENAMES}</StatusText>
      </div>
      <FailureLine words={form.failure} />
      <div className="flex items-center justify-end gap-3">
        {form.saved && (
          <p role="status" className="flex items-center gap-1.5 text-success-ink">
            <Icon name="check" />
            {SAVED_NOTE}
          </p>
        )}
        <Button type="submit" disabled={form.loading || form.saving}>
          {form.saving ? SAVING_LABEL : SAVE_LABEL}
        </Button>
      </div>
    </form>
  );
}
