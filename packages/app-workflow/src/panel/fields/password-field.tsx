import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

/** The node stores the secret like any other value. Only the form hides it. */
export function PasswordField({ field, value, onChange, disabled }: FieldProps) {
  return (
    <TextInput
      id={useFieldId(field)}
      type="password"
      // Without this, the browser would fill in a password for this site, and offer to save what was typed.
      autoComplete="new-password"
      value={cellText(value)}
      disabled={disabled}
      onChange={onChange}
    />
  );
}
