/*
 * Draws a modal dialog with one text input and hands on a name that is trimmed and not empty. The
 * confirm button and the Enter key both end in `confirm`, so they follow the same rule. The typed
 * text is local state and is lost when the dialog is unmounted.
 */
import { FAVORITE_WORDS, MEDIA_CONFIRM } from '@velmora/core/media-editor/favorite/favorite-words';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { Button } from '@velmora/ui/button/button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';

export interface NameDialogProps {
  title: string;
  placeholder?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  initialValue?: string;
  /** Called with the trimmed name. The caller must then close the dialog. */
  onConfirm(name: string): void;
  onCancel(): void;
}

/** Asks for a name. It is open while it is mounted. */
export function NameDialog({
  title,
  placeholder = '',
  confirmLabel = MEDIA_CONFIRM,
  cancelLabel = FAVORITE_WORDS.cancel,
  initialValue = '',
  onConfirm,
  onCancel,
}: NameDialogProps) {
  // `initialValue` counts only when the dialog is mounted. A later change of the prop does not
  // replace what was typed.
  const [name, setName] = useState(initialValue);
  const trimmed = name.trim();
  const confirm = () => {
    // The disabled button does not stop the Enter key, so the name is checked here too.
    if (trimmed !== '') onConfirm(trimmed);
  };

  return (
    <ModalShell
      title={title}
      widthClass="max-w-md"
      onClose={onCancel}
      footer={
        <>
          <Button variant="quiet" onClick={onCancel}>
            {cancelLabel}
          </Button>
          <Button disabled={trimmed === ''} onClick={confirm}>
            {confirmLabel}
          </Button>
        </>
      }
    >
      <TextInput
        aria-label={title}
        placeholder={placeholder}
        value={name}
        onChange={(typed) => setName(String(typed))}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onKeyDown={(event) => {
          // With an input method, Enter can merely accept the characters being composed.
          // Confirming then would submit an unfinished name.
          if (event.key !== 'Enter' || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          confirm();
        }}
      />
    </ModalShell>
  );
}
