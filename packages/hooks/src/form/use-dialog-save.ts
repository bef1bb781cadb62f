import { useState } from 'react';
import { useIsMounted } from '../shared/use-is-mounted';

export interface DialogSaveInput {
  onClose(): void;
  /** Called if the save is refused after the dialog was closed, because the refusal can no longer be shown there. */
  onRefusedLate(refusal: unknown): void;
}

/**
 * The save of a dialog's form. If it is refused, the dialog stays open with what was typed. Give `saving` to the
 * `ModalShell` too, because text that is typed then would be lost when the dialog closes.
 */
export function useDialogSave({ onClose, onRefusedLate }: DialogSaveInput) {
  const isMounted = useIsMounted();
  const [saving, setSaving] = useState(false);
  /** Why the last save was refused. Null once the next one begins. */
  const [refusal, setRefusal] = useState<unknown>(null);

  async function save(send: () => Promise<unknown>): Promise<void> {
    setSaving(true);
    setRefusal(null);
    try {
      await send();
    } catch (error) {
      if (!isMounted()) return onRefusedLate(error);
      setRefusal(error);
      return setSaving(false);
    }
    // If the dialog was already closed, `onClose` would close another one that is open now.
    if (isMounted()) onClose();
  }

  return { saving, refusal, save };
}
