/*
 * Draws one labelled text box of the channel form, with an optional note below it. Secrets get an
 * input of their own.
 */
import { Label } from '@velmora/ui/form/label';
import { SecretInput } from '@velmora/ui/form/text-box/secret-input';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId } from 'react';

export interface ChannelTextFieldProps {
  label: string;
  note?: string;
  value: string;
  onChange(value: string): void;
  placeholder?: string;
  maxLength?: number;
  isSecret?: boolean;
}

/**
 * `box` carries the value, placeholder and length limit to either input. Callers get a string from
 * both, as the plain input's value is converted first.
 */
export function ChannelTextField({ label, note, isSecret, onChange, ...box }: ChannelTextFieldProps) {
  const id = useId();
  return (
    <Label label={label} htmlFor={id}>
      {isSecret ? (
        <SecretInput id={id} onChange={onChange} {...box} />
      ) : (
        <TextInput id={id} autoComplete="off" onChange={(value) => onChange(String(value))} {...box} />
      )}
      {note && <StatusText size="xs">{note}</StatusText>}
    </Label>
  );
}
