/*
 * Draws the labelled name input that both basic tabs share, with the password manager props
 * applied and the value held by the caller.
 */
import { CREDENTIAL_NAME_LABEL } from '@velmora/core/credentials/credential-form-words';
import { Label } from '@velmora/ui/form/label';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId } from 'react';

export interface CredentialNameFieldProps {
  name: string;
  placeholder?: string;
  onChange(text: string): void;
}

export function CredentialNameField({ name, placeholder, onChange }: CredentialNameFieldProps) {
  // Ties the label to the input, and stays unique if several forms are on the page.
  const id = useId();
  return (
    <Label label={CREDENTIAL_NAME_LABEL} htmlFor={id}>
      <TextInput
        {...NO_PASSWORD_MANAGER_PROPS}
        id={id}
        value={name}
        placeholder={placeholder}
        onChange={(typed) => onChange(String(typed))}
      />
    </Label>
  );
}
