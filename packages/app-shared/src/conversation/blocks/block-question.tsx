/*
 * Wraps a confirmation dialog around one blocking request. Confirming marks the dialog as busy and
 * starts `block`; success calls `onClose`, and failure shows the error and allows another try.
 */
import { failedWords } from '@velmora/core/http/failure-lines';
import {
  BLOCK_FAILED_WORDS,
  blockActionWords,
  blockQuestion,
} from '@velmora/core/conversation/blocks/person-block-words';
import { useSaveAfterLeave } from '@velmora/hooks/form/use-save-after-leave';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useState } from 'react';

export interface BlockQuestionProps {
  name: string;
  /** Rejects if blocking failed. */
  block(): Promise<unknown>;
  onClose: () => void;
  testId?: string;
}

/** Asks for confirmation before a member is blocked. It stays open if that fails. */
export function BlockQuestion({ name, block, onClose, testId }: BlockQuestionProps) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const saveAfterLeave = useSaveAfterLeave(blockActionWords(name));
  const { title, message, confirm } = blockQuestion(name);

  const send = async () => {
    setBusy(true);
    try {
      // `block()` starts at once, and its promise is handed to `saveAfterLeave`. The dialog closes
      // only after the wait succeeds, because a rejection skips `onClose`.
      await saveAfterLeave(block());
      onClose();
    } catch (failure) {
      // Only a failure resets `busy`. After success it stays set until the caller removes the
      // dialog.
      setBusy(false);
      setError(failedWords(failure, BLOCK_FAILED_WORDS));
    }
  };

  return (
    <ConfirmDialog
      open
      danger
      title={title}
      message={message}
      confirmLabel={confirm}
      busy={busy}
      error={error}
      onConfirm={() => void send()}
      onCancel={onClose}
      testId={testId}
    />
  );
}
