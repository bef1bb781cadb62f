import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

/** The node keeps the secret like any other value; only the form draws it as dots. */
export function PasswordField({ field, value, onChange, disabled }: FieldProps) {
  return (
    <TextInput
      id={useFieldId(field)}
      type="password"
      // Or the browser would fill in a sign-in of this site, and offer to keep what was typed as one.
      autoComplete="new-password"
      value={cellText(value)}
      disabled={disabled}
      onChange={onChange}
    />
  );
}
