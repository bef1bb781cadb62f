import type { Read } from '@velmora/core/async/read';
import { CODE_MAX_LENGTH, CODE_RULE } from '@velmora/core/settings/settings-words';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { useId } from 'react';
import { FailureLine } from './failure-line';
import { SaveRow } from './save-row';

export interface CodeFormProps {
  label: string;
  /** Says what is renamed together with the code. */
  renames: string;
  text: string;
  type(text: string): void;
  submit(): void;
  loading?: boolean;
  /** Given if the code is read by the form itself. After a failure, it can be read again. */
  read?: Read<unknown> | undefined;
  saving: boolean;
  saved: boolean;
  failure: string;
  canEdit?: boolean;
}

/** The code of a person or a project. The names of its workflow tools start with it. */
export function CodeForm({ label, renames, loading = false, read, canEdit = true, ...form }: CodeFormProps) {
  const id = useId();

  return (
    <form
      className="space-y-5"
      onSubmit={(event) => {
        event.preventDefault();
        form.submit();
      }}
    >
      <Label label={label} htmlFor={id}>
        {loading ? (
          <Skeleton rows={1} />
        ) : (
          <TextInput
            id={id}
            maxLength={CODE_MAX_LENGTH}
            autoComplete="off"
            spellCheck={false}
            disabled={!canEdit}
            aria-invalid={form.failure !== ''}
            value={form.text}
            onChange={(value) => form.type(String(value))}
          />
        )}
        <StatusText size="xs">{CODE_RULE}</StatusText>
        <StatusText size="xs">{renames}</StatusText>
        <FailureLine words={form.failure} />
        {read && <ReadFailed read={read} />}
      </Label>
      {canEdit && <SaveRow saved={form.saved} saving={form.saving} disabled={loading} />}
    </form>
  );
}
