import { cn } from '@velmora/core/look/cn';
import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { pasteInstead } from '@velmora/core/web/keyboard/write-as-typed';
import type { ClipboardEvent, SyntheticEvent } from 'react';
import { NO_PASSWORD_MANAGER } from './no-password-manager';
import { TextInput, type TextInputProps } from './text-input';

/** Shows every character as a dot, although it is a normal text input. */
const SECRET_BOX_CLASS = '[-webkit-text-security:disc]';

/**
 * An input with one line replaces the line breaks of a pasted key with spaces, and the dots would hide that the key is
 * broken. So this character represents them in the input.
 */
const LINE_BREAK_MARK = '\u240a';

const { autocomplete, ...IGNORE_MARKS } = NO_PASSWORD_MANAGER;

export interface SecretInputProps extends Omit<TextInputProps, 'value' | 'onChange' | 'trim' | 'number'> {
  value: string;
  onChange?: (value: string) => void;
}

/**
 * An input for a secret that is sent to another server. It is not a password input, because the browser would fill in
 * the password for this site, or offer to save the secret. The secret cannot be copied, cut or dragged out of it.
 */
export function SecretInput({ value, onChange, className, ...rest }: SecretInputProps) {
  return (
    <TextInput
      {...rest}
      {...IGNORE_MARKS}
      value={value.replaceAll('\n', LINE_BREAK_MARK)}
      type="text"
      data-secret
      autoComplete={autocomplete}
      spellCheck={false}
      autoCapitalize="off"
      autoCorrect="off"
      className={cn(SECRET_BOX_CLASS, className)}
      onChange={(typed) => onChange?.(String(typed).replaceAll(LINE_BREAK_MARK, '\n'))}
      onPaste={pasteLines}
      onCopy={stop}
      onCut={stop}
      onDragStart={stop}
    />
  );
}

function pasteLines(event: ClipboardEvent<HTMLInputElement>): void {
  const text = withLineFeeds(event.clipboardData.getData('text/plain')).replace(/\n+$/, '');
  if (!text.includes('\n')) return;
  event.preventDefault();
  pasteInstead(event.currentTarget, text.replaceAll('\n', LINE_BREAK_MARK));
}

function stop(event: SyntheticEvent) {
  event.preventDefault();
}
