import type { BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { bulkQuestionOf } from '@velmora/core/dataset/bulk-change/bulk-steps';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import type { BulkStart } from './use-bulk-start';

interface BulkStepQuestionProps {
  step: Exclude<BulkStep, 'edit_field'>;
  count: number;
  starting: BulkStart;
  onClose: () => void;
}

/** Asks for confirmation before an action changes all selected rows. */
export function BulkStepQuestion({ step, count, starting, onClose }: BulkStepQuestionProps) {
  return (
    <ConfirmDialog
      open
      {...bulkQuestionOf(step, count)}
      cancelLabel={BULK_WORDS.cancel}
      busy={starting.busy}
      error={starting.error}
      onConfirm={() => starting.start()}
      onCancel={onClose}
      testId="bulk-step-question"
      confirmTestId="bulk-step-confirm"
      cancelTestId="bulk-step-cancel"
      errorTestId="bulk-step-error"
    />
  );
}
