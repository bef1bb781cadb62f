/*
 * Draws one of two toolbars: `GridBar` while no row is selected, and `SelectionBar` otherwise. A
 * step that is chosen in the latter goes to the question store together with the fields that can
 * be edited, and `BulkDialogs` shows its dialog from there. The progress for the current view goes
 * to whichever bar is drawn, and the report of a bulk change is shown as a toast.
 */
import type { BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { bulkFields } from '@velmora/core/dataset/bulk-change/bulk-field';
import { bulkStepsFor } from '@velmora/core/dataset/bulk-change/bulk-steps';
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { selectionIsOverLimit } from '@velmora/core/dataset/selection/row-selection';
import { useBulkReportToast, useShownBulkProgress } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import { useSelectedCount } from '@velmora/hooks/dataset/bulk/row-selection-store';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { useShownRowState } from '@velmora/hooks/table-view/row-state-store';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { GridBar, type GridBarProps } from './grid-bar';
import { SelectionBar } from './selection-bar';

/** The toolbar above the grid. Only this component follows the selection, so that selecting a row renders nothing else. */
export function DatasetBar(props: GridBarProps) {
  const { stores } = useDataset();
  const { selection, question, progress: progressStore } = stores.bulk;
  const toast = useWorkspaceServices()?.toast;
  const { view, columns } = usePickedDatasetView(stores);
  const rowState = useShownRowState(stores.rowState);
  const count = useSelectedCount(selection);
  const isOverLimit = useStore(selection, (state) => selectionIsOverLimit(state.selection, state.rowCount));
  // Selecting rows renders this component again, so the fields are worked out anew only if the
  // columns or the view change. Without a view there are none.
  const fields = useMemo(() => (view ? bulkFields(columns, view) : []), [columns, view]);

  const progress = useShownBulkProgress(progressStore, view?.id ?? null);
  useBulkReportToast(progressStore, view?.id ?? null, ({ title, body, failed }) =>
    toast?.show({
      title,
      description: body,
      tone: failed ? 'warning' : 'info',
      // A person who waits for thousands of rows may not be looking, so an error stays until it is closed.
      persistent: failed,
      action: { label: BULK_WORDS.gotIt, run() {} },
    }),
  );

  // Gives null if the step can be used. Too large a selection blocks every step, so it is checked
  // before the missing fields, which block only 編輯欄位.
  const disabledReason = (step: BulkStep) => {
    if (isOverLimit) return BULK_WORDS.overLimit;
    return step === 'edit_field' && fields.length === 0 ? BULK_WORDS.noField : null;
  };

  // The hooks all stand above this return, because React needs the same hooks in each render.
  if (count === 0) return <GridBar {...props} progress={progress} />;
  // The question store is read only when a step is chosen, so this component does not follow it.
  // The dialog gets the fields of that moment and can keep them if the view is deleted.
  return (
    <SelectionBar
      name={props.name}
      count={count}
      progress={progress}
      warning={isOverLimit ? BULK_WORDS.overLimit : null}
      steps={bulkStepsFor(rowState)}
      disabledReason={disabledReason}
      onStep={(step) => question.getState().ask(step, { fields, optionAccess: view?.option_words })}
      onClear={selection.getState().clear}
    />
  );
}
