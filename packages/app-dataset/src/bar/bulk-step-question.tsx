/*
 * Turns a bulk step and a number of rows into a confirmation dialog. The words come from
 * `bulkQuestionOf`, and the question state that is passed in supplies `busy`, `error`, the start
 * and the closing, so nothing is kept here.
 */
import type { BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { bulkQuestionOf } from '@velmora/core/dataset/bulk-change/bulk-steps';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import type { BulkQuestionState } from '@velmora/hooks/dataset/bulk/bulk-question-store';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

interface BulkStepQuestionProps {
  /**
   * `edit_field` is excluded, because it needs a field and a value, and `start` is called here
   * without either.
   */
  step: Exclude<BulkStep, 'edit_field'>;
  count: number;
  question: BulkQuestionState;
}

/** Asks for confirmation before an action changes all selected rows. */
export function BulkStepQuestion({ step, count, question }: BulkStepQuestionProps) {
  return (
    <ConfirmDialog
      open
      {...bulkQuestionOf(step, count)}
      cancelLabel={BULK_WORDS.cancel}
      busy={question.busy}
      error={question.error}
      onConfirm={() => void question.start()}
      onCancel={question.close}
      testId="bulk-step-question"
      confirmTestId="bulk-step-confirm"
      cancelTestId="bulk-step-cancel"
      errorTestId="bulk-step-error"
    />
  );
}
