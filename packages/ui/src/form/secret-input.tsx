import { cn } from '@velmora/core/cn';
import type { SyntheticEvent } from 'react';
import { NO_PASSWORD_MANAGER } from './no-password-manager';
import { TextInput, type TextInputProps } from './text-input';

/** Draws every character as a disc, on what remains a plain text box. */
const SECRET_BOX_CLASS = '[-webkit-text-security:disc]';

const { autocomplete, ...IGNORE_MARKS } = NO_PASSWORD_MANAGER;

export interface SecretInputProps extends Omit<TextInputProps, 'value' | 'onChange' | 'trim' | 'number'> {
  value: string;
  onChange?: (value: string) => void;
}

/**
 * The box for a secret that is sent on to another server. No password box: the browser would offer to fill it, or
 * to keep what was typed as a sign-in of this site. No copy, cut or drag takes the secret out again.
 */
export function SecretInput({ value, onChange, className, ...rest }: SecretInputProps) {
  return (
    <TextInput
      {...rest}
      {...IGNORE_MARKS}
      value={value}
      type="text"
      autoComplete={autocomplete}
      spellCheck={false}
      autoCapitalize="off"
      autoCorrect="off"
      className={cn(SECRET_BOX_CLASS, className)}
      onChange={(typed) => onChange?.(String(typed))}
      onCopy={stop}
      onCut={stop}
      onDragStart={stop}
    />
  );
}

function stop(event: SyntheticEvent) {
  event.preventDefault();
}
