/*
 * Draws the strip with the save hint and, pushed to its right end, the toolbar of the row dialog.
 * The save state, the draft status and the two busy flags are read from `modal`, while the
 * permission to edit comes from `row`. A change in any of these renders both parts again, and the
 * button handlers of the page pass through in `steps` unchanged.
 */
import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { mayEditRow } from '@velmora/core/custom-data/row/reader-row';
import { changeTableLabel } from '@velmora/core/custom-data/row-modal/row-dialog-words';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import {
  useRowIsDraft,
  useRowIsGone,
  useRowSaveState,
} from '@velmora/hooks/custom-data/row-modal/use-row-modal-state';
import { cn } from '@velmora/core/look/cn';
import { useStore } from 'zustand';
import { RowModalActions, type RowModalActionsProps } from './view/row-modal-actions';
import { RowModalSaveHint, type RowModalSaveHintProps } from './view/row-modal-save-hint';

type PageSteps = Pick<RowModalActionsProps, 'onTogglePin' | 'onArchive' | 'onUnarchive' | 'onTrash'>;

/** A new row gets its toolbar when it is first saved. It fades in, because the person is typing then. */
const FIRST_SAVE_FADE_CLASS = 'transition-opacity duration-300 ease-out starting:opacity-0';

/**
 * `Required` makes the caller pass `only`, `onHistory` and `onShare`, so none of them can be
 * forgotten. The three omitted hint props are derived from `modal` instead.
 */
export interface RowModalFooterProps
  extends
    PageSteps,
    Required<Pick<RowModalActionsProps, 'only' | 'onHistory' | 'onShare'>>,
    Omit<RowModalSaveHintProps, 'state' | 'isGone' | 'signInEnded'> {
  /**
   * Holds the stores and actions of this open row. The footer keeps no state of its own.
   */
  modal: RowModal;
  /** The row, with the permissions of the person. */
  row: BoxRow;
  table: CustomTable | null;
  /** True if the dialog was opened for a new row. */
  fadesIn: boolean;
}

export function RowModalFooter({
  modal,
  row,
  table,
  fadesIn,
  holdHint,
  bodyReadFailed,
  bodySaveFailed,
  ...steps
}: RowModalFooterProps) {
  const state = useRowSaveState(modal);
  const { isGone, signInEnded } = useRowIsGone(modal);
  const isDraft = useRowIsDraft(modal.creation, row.id);
  const { busy: changesTable } = useStore(modal.tableChange.store);
  // Both stores call their flag `busy`, so each is renamed: the toolbar has to tell a running
  // table change from a running conversion.
  const { busy: converts, start } = useStore(modal.convert);
  return (
    <>
      <RowModalSaveHint
        state={state}
        isGone={isGone}
        signInEnded={signInEnded}
        holdHint={holdHint}
        bodyReadFailed={bodyReadFailed}
        bodySaveFailed={bodySaveFailed}
      />
      <RowModalActions
        {...steps}
        row={row}
        isDraft={isDraft}
        mayEdit={mayEditRow(row)}
        changeTableLabel={changeTableLabel(table)}
        busy={{ changeTable: changesTable, convert: converts }}
        onChangeTable={modal.tableChange.start}
        onConvert={start}
        className={cn('ml-auto', fadesIn && FIRST_SAVE_FADE_CLASS)}
      />
    </>
  );
}
