import { cn } from '@velmora/core/look/cn';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useState } from 'react';

export interface FieldNameInputProps {
  name: string;
  /** The table does not use the field. */
  struck: boolean;
  onRename: (name: string) => void;
  hint?: string;
  required?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
}

/** The name in the card of a field. It is handed out with every key, as it was typed. */
export function FieldNameInput({
  name,
  struck,
  onRename,
  hint = '欄位名稱',
  required = false,
  disabled = false,
  autoFocus = false,
}: FieldNameInputProps) {
  // An empty name is no mistake before the person went on without one.
  const [wasLeft, setWasLeft] = useState(false);
  return (
    <TextInput
      {...NO_PASSWORD_MANAGER_PROPS}
      aria-label="欄位名稱"
      aria-required={required || undefined}
      aria-invalid={(required && wasLeft && !name.trim()) || undefined}
      placeholder={hint}
      value={name}
      disabled={disabled}
      autoFocus={autoFocus}
      onChange={(typed) => onRename(String(typed))}
      onBlur={() => setWasLeft(true)}
      // When the caret moves, the browser composites its layer again. On a layer of its own, that leaves out the icons
      // of all cards.
      className={cn(
        'w-auto min-w-28 flex-1 focus:will-change-transform',
        struck && 'text-muted line-through',
      )}
    />
  );
}
