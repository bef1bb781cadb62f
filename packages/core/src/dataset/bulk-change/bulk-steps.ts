/*
 * Offers the actions for the selected rows and builds the question that comes before each. The
 * state of the rows picks the steps, and `STEPS` supplies the label, the danger flag and the
 * question, so an offer and its question agree on the danger. Both tables are keyed by their whole
 * union, so a new step or state does not compile until it has an entry.
 */
import type { RowState } from '../../custom-table/row-filter/row-state';
import type { BulkStep } from './bulk-change-endpoint';
import { BULK_WORDS } from './bulk-words';

export interface BulkStepOffer {
  step: BulkStep;
  label: string;
  /** Shown in red, because the action cannot be undone. */
  danger: boolean;
}

/** The question before an action. */
export interface BulkQuestion {
  title: string;
  message: string;
  confirmLabel: string;
  danger: boolean;
}

/**
 * `ask` returns title, message and confirm label in this order. `bulkQuestionOf` unpacks them by
 * position, and as all three are strings, the compiler would not notice a swap.
 */
const STEPS: Record<
  BulkStep,
  { label: string; danger: boolean; ask: (count: number | null) => [string, string, string] }
> = {
  edit_field: {
    label: BULK_WORDS.editField,
    danger: false,
    ask: (count) => [BULK_WORDS.editTitle(count), BULK_WORDS.skipNote, BULK_WORDS.apply],
  },
  trash: {
    label: BULK_WORDS.trash,
    danger: false,
    ask: (count) => [BULK_WORDS.trashTitle(count), BULK_WORDS.trashMessage, BULK_WORDS.trash],
  },
  restore: {
    label: BULK_WORDS.restore,
    danger: false,
    ask: (count) => [BULK_WORDS.restoreTitle(count), BULK_WORDS.restoreMessage, BULK_WORDS.restore],
  },
  force_delete: {
    label: BULK_WORDS.forceDelete,
    danger: true,
    ask: (count) => [
      BULK_WORDS.forceDeleteTitle(count),
      BULK_WORDS.forceDeleteMessage,
      BULK_WORDS.forceDelete,
    ],
  },
};

const STEPS_OF_STATE: Record<RowState, BulkStep[]> = {
  rows: ['edit_field', 'trash'],
  archive: ['edit_field', 'trash'],
  trash: ['restore', 'force_delete'],
};

export const bulkStepsFor = (view: RowState): BulkStepOffer[] =>
  STEPS_OF_STATE[view].map((step) => ({ step, label: STEPS[step].label, danger: STEPS[step].danger }));

export function bulkQuestionOf(step: BulkStep, count: number | null): BulkQuestion {
  const [title, message, confirmLabel] = STEPS[step].ask(count);
  return { title, message, confirmLabel, danger: STEPS[step].danger };
}
