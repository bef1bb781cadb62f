import { useState } from 'react';
import { useOnPage } from '../shared/use-on-page';

export interface DialogSaveInput {
  onClose(): void;
  /** The dialog was shut while its save was out, and has no place left for the refusal. */
  onRefusedLate(refusal: unknown): void;
}

/**
 * The save that ends a dialog's form. A refusal leaves the dialog open with what was typed. While `saving`, the form
 * takes nothing more: whatever was typed then would be lost as the dialog closes.
 */
export function useDialogSave({ onClose, onRefusedLate }: DialogSaveInput) {
  const isOnPage = useOnPage();
  const [saving, setSaving] = useState(false);
  /** What the last save was refused with, until the next one begins. */
  const [refusal, setRefusal] = useState<unknown>(null);

  async function save(send: () => Promise<unknown>): Promise<void> {
    setSaving(true);
    setRefusal(null);
    try {
      await send();
    } catch (error) {
      if (!isOnPage()) return onRefusedLate(error);
      setRefusal(error);
      return setSaving(false);
    }
    // By now `onClose` would shut whichever dialog was opened since.
    if (isOnPage()) onClose();
  }

  return { saving, refusal, save };
}
