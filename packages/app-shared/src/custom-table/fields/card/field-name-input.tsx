import { cn } from '@velmora/core/look/cn';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useState } from 'react';

export interface FieldNameInputProps {
  name: string;
  /** Whether the name is struck through, because the field is disabled. */
  struck: boolean;
  onRename: (name: string) => void;
  hint?: string;
  required?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
}

/**
 * These keep typing fast in a long list:
 * - With a fixed size, the browser lays out only the input after a keystroke, and not the whole list. An item of a flex
 *   box never has a fixed size for the browser, so a block lies around the input.
 * - When the caret moves, the browser draws the input's whole layer again. So the focused input has a layer of its own,
 *   without the icons of all cards.
 */
const TYPING_CLASS = 'block h-8.5 contain-strict focus:will-change-transform';

/** The name of a field in its card. It is reported at every keystroke, exactly as typed. */
export function FieldNameInput({
  name,
  struck,
  onRename,
  hint = '欄位名稱',
  required = false,
  disabled = false,
  autoFocus = false,
}: FieldNameInputProps) {
  // An empty name is reported as a mistake only once the person has left the input.
  const [wasLeft, setWasLeft] = useState(false);
  return (
    <div className="min-w-28 flex-1">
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
        className={cn(TYPING_CLASS, struck && 'text-muted line-through')}
      />
    </div>
  );
}
