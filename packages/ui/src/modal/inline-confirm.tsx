/*
 * Renders a question with a confirming and a cancelling button in one row, without any state of
 * its own. A press only calls `onConfirm` or `onCancel`, so the owner must show this row, and
 * remove it again after either answer.
 */
import { toFoldedText } from '@velmora/core/text/visible-text';
import { Button } from '../button/button';
import { StatusText } from '../form/status-text';

export interface InlineConfirmProps {
  question?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  /**
   * Disables only the confirm button, so that the person can still cancel.
   */
  confirmDisabled?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  confirmTestId?: string;
  cancelTestId?: string;
}

/** A question with two answers that replaces the buttons of a row, for cases that need no dialog. */
export function InlineConfirm({
  question = '確定刪除？',
  confirmLabel = '刪除',
  cancelLabel = '取消',
  confirmDisabled = false,
  onConfirm,
  onCancel,
  confirmTestId,
  cancelTestId,
}: InlineConfirmProps) {
  // The callbacks are wrapped so that they never receive the click event as an argument.
  return (
    <div className="flex shrink-0 items-center gap-3">
      <StatusText size="xs">{toFoldedText(question)}</StatusText>
      <Button
        variant="danger-link"
        data-decides=""
        disabled={confirmDisabled}
        data-test={confirmTestId}
        onClick={() => onConfirm()}
      >
        {confirmLabel}
      </Button>
      <Button variant="muted-link" data-test={cancelTestId} onClick={() => onCancel()}>
        {cancelLabel}
      </Button>
    </div>
  );
}
