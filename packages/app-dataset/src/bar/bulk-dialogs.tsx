/*
 * Shows the dialog for the bulk step that the question store holds in `asked`, and nothing while
 * that is empty. Setting a field needs a field and a value first, so that step gets
 * `BulkFieldBox`, and the other steps get a plain confirmation. Both start and close through the
 * same store state, which also gives them `busy` and `error`.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import type { BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { bulkQuestionOf } from '@velmora/core/dataset/bulk-change/bulk-steps';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { shownCountOf } from '@velmora/hooks/dataset/bulk/bulk-change-sender';
import type { BulkQuestionState } from '@velmora/hooks/dataset/bulk/bulk-question-store';
import { useLateRefusal } from '@velmora/hooks/form/use-late-refusal';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { BulkFieldBox } from './bulk-field-box';

/**
 * The dialog of a bulk change. It is not a part of the toolbar, because it stays open if somebody deletes the
 * view.
 */
export function BulkDialogs() {
  const store = useDataset().stores.bulk.question;
  const question = useStore(store);
  // The refusal may arrive when this component is gone, for example after the person went to
  // another app. It is then told as a toast that names the question by its title, such as 「將 1
  // 列丟到垃圾桶？」.
  useLateRefusal({
    form: store,
    isSending: ({ busy }) => busy,
    refusalOf: ({ error }) => error ?? '',
    nameOf: ({ asked }) => (asked ? bulkQuestionOf(asked.step, shownCountOf(asked.picked)).title : ''),
    tell: useRefusalToast(),
  });
  const { asked } = question;
  if (!asked) return null;
  // This comparison also narrows the type of `asked.step`, which `BulkStepQuestion` needs.
  return asked.step === 'edit_field' ? (
    <BulkFieldBox asked={asked} question={question} />
  ) : (
    <BulkStepQuestion step={asked.step} count={shownCountOf(asked.picked)} question={question} />
  );
}

interface BulkStepQuestionProps {
  step: Exclude<BulkStep, 'edit_field'>;
  /**
   * Null goes on to `bulkQuestionOf` as it is.
   */
  count: number | null;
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
