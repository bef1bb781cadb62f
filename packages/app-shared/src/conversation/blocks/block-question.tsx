import { BLOCK_FAILED_WORDS, blockQuestion } from '@velmora/core/conversation/blocks/person-block-words';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useState } from 'react';

export interface BlockQuestionProps {
  name: string;
  /** Returns whether the site took the block. */
  block: () => Promise<boolean>;
  onClose: () => void;
  testId?: string;
}

/** Asks once before a member is blocked, and stays open when the block fails. */
export function BlockQuestion({ name, block, onClose, testId }: BlockQuestionProps) {
  const [busy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const { title, message, confirm } = blockQuestion(name);

  const send = async () => {
    setBusy(true);
    if (await block()) return onClose();
    setBusy(false);
    setFailed(true);
  };

  return (
    <ConfirmDialog
      open
      danger
      title={title}
      message={message}
      confirmLabel={confirm}
      busy={busy}
      error={hasFailed ? BLOCK_FAILED_WORDS : null}
      onConfirm={() => void send()}
      onCancel={onClose}
      testId={testId}
    />
  );
}
