/*
 * Shows the question before a row action, with the site's words or a general question if it sent
 * none. It holds no state: `question` decides when it appears, waits or shows a failure.
 */
import type { RowActQuestion } from '@velmora/hooks/list-table/use-row-act';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

export function RowActionConfirm({ question }: { question: RowActQuestion }) {
  const { asking, sending, failure } = question;
  if (!asking) return null;

  return (
    <ConfirmDialog
      open
      danger
      title={asking.confirm?.question ?? '確定要繼續嗎？'}
      message={asking.confirm?.detail}
      confirmLabel={asking.confirm?.button}
      busy={sending}
      error={failure}
      onConfirm={() => void question.confirm()}
      onCancel={question.cancel}
    />
  );
}
