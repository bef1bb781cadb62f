/*
 * Mounts the dialogs of a Row Modal beside it and connects each to the modal's state. Every part
 * but the offline message subscribes to its own store in `modal`, so opening one dialog redraws
 * that part and not the whole modal. The stores decide what is open; the props supply the row,
 * view and table that the dialogs work on. Presses go back to the functions of the same stores and
 * controllers, which do the work and change the open state.
 */
import { notRestoredNote, rowHistoryBasePath } from '@velmora/core/custom-data/row-modal/row-history';
import {
  CHANGE_TABLE_WORDS,
  DISCARD_DRAFT_WORDS,
} from '@velmora/core/custom-data/row-modal/row-dialog-words';
import { isSavedRow } from '@velmora/core/custom-data/row/box-row';
import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { mayEditRow } from '@velmora/core/custom-data/row/reader-row';
import { ROW_TOOL_BAR_WORDS } from '@velmora/core/custom-data/row/row-steps';
import type { RowModalCell } from '@velmora/core/custom-table/field-layout/row-layout';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { type Read } from '@velmora/core/async/read';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useStore } from 'zustand';
import { HistoryDialog } from '../../history/history-dialog';
import { RowShareAndPermissionDialog } from '../share/row-share-and-permission-dialog';
import { ConvertToPageDialog } from './convert-to-page-dialog';
import { RowHistoryContent } from './row-history-content';
import { RowNeedsConnectionDialog, type RowOfflinePart } from './row-needs-connection-dialog';
import { TablePickerDialog, type PickableRow } from './table-picker-dialog';

export interface RowModalBoxesProps {
  modal: RowModal;
  /** The row, with the permissions of the person. */
  row: BoxRow;
  /**
   * When null, the history and share dialogs are opened without a view.
   */
  view: TableView | null;
  /**
   * When null, the share dialog gets null as the table's name.
   */
  table: CustomTable | null;
  /** The tables to which the row may be moved. */
  offered: Read<readonly PickableRow[]>;
  /** Null for a new row that is not saved yet. */
  rowId: string | null;
  /** The fields with which an old version is shown. */
  historyCells: readonly RowModalCell[];
  /** Whether the row's body is on the screen. */
  showsBody: boolean;
  /** Whether the editor contains the row's body. */
  bodyLoaded: boolean;
  /** The dialog that was asked for while the device is offline. */
  offlinePart: RowOfflinePart | null;
  onOfflinePartClose: () => void;
}

/** The dialogs of a Row Modal, except its asset picker. Each is mounted only while it is open, so it starts afresh. */
export function RowModalBoxes(props: RowModalBoxesProps) {
  // The offline part is held in the caller's state, not in a store of the modal, so its dialog is
  // mounted here directly.
  const { offlinePart, onOfflinePartClose } = props;
  return (
    <>
      <ChangeTableWhenOpen {...props} />
      <ConvertWhenOpen {...props} />
      <HistoryWhenOpen {...props} />
      <ShareWhenOpen {...props} />
      {offlinePart && <RowNeedsConnectionDialog part={offlinePart} onClose={onOfflinePartClose} />}
      <DiscardQuestion {...props} />
    </>
  );
}

/**
 * `tableChange` keeps its functions beside its store, while the convert, history and share stores
 * carry theirs inside the state. That is why this part calls `tableChange.change` and
 * `tableChange.close` directly.
 */
function ChangeTableWhenOpen({ modal: { tableChange }, row, offered }: RowModalBoxesProps) {
  const { open } = useStore(tableChange.store);
  // The return must stay below the hook, which has to run on every render. Returning null unmounts
  // the picker, so a card that was marked but not confirmed is forgotten.
  if (!open) return null;
  return (
    <TablePickerDialog
      danger
      title={ROW_TOOL_BAR_WORDS['change-table']}
      rows={offered}
      current={row.custom_table_id}
      message={CHANGE_TABLE_WORDS.warning}
      emptyLine={CHANGE_TABLE_WORDS.empty}
      confirmLabel={CHANGE_TABLE_WORDS.confirm}
      onPick={(tableId) => void tableChange.change(tableId)}
      onClose={tableChange.close}
    />
  );
}

/**
 * `busy` and `error` live in the store and not in the dialog, so they follow the conversion
 * itself. Whether the dialog may offer to delete the row depends on `can_trash`.
 */
function ConvertWhenOpen({ modal, row }: RowModalBoxesProps) {
  const { open, busy, error, close, convert } = useStore(modal.convert);
  if (!open) return null;
  return (
    <ConvertToPageDialog
      canDeleteRow={row.can_trash}
      busy={busy}
      error={error}
      onConvert={(pick) => void convert(pick)}
      onClose={close}
    />
  );
}

/**
 * Restoring has two conditions. `canRestore` is the person's right to edit the row;
 * `canPressRestore` waits for the body. With the body on the screen but not loaded it is `false ||
 * !true`, so false; with the body hidden it is `false || !false`, so true at once.
 */
function HistoryWhenOpen(props: RowModalBoxesProps) {
  const { modal, row, view, rowId, historyCells, showsBody, bodyLoaded } = props;
  const { isOpen, close, beforeRead, beforeRestore, onRestored } = useStore(modal.history);
  // `rowId` is tested too, because the history path is built from it and a new row has none. It
  // may come from a row created while the modal was open, even if `row` itself has no id yet.
  if (!isOpen || rowId === null) return null;
  return (
    <HistoryDialog
      basePath={rowHistoryBasePath(rowId)}
      through={viewRefOf(view)}
      restoreNote={(record) => notRestoredNote(record, showsBody)}
      renderRecord={(record) => <RowHistoryContent record={record} cells={historyCells} />}
      canRestore={mayEditRow(row)}
      canPressRestore={bodyLoaded || !showsBody}
      beforeRead={beforeRead}
      beforeRestore={beforeRestore}
      onRestored={onRestored}
      onClose={close}
    />
  );
}

function ShareWhenOpen({ modal, row, view, table }: RowModalBoxesProps) {
  const { isOpen, close, onChanged } = useStore(modal.shareBox);
  // This narrows `row` to a saved one, which the dialog needs. The test is on the row itself, not
  // on `rowId`.
  if (!isOpen || !isSavedRow(row)) return null;
  return (
    <RowShareAndPermissionDialog
      row={row}
      tableName={table?.name ?? null}
      maySaveSlug={mayEditRow(row)}
      view={view}
      onChanged={() => void onChanged()}
      onClose={close}
    />
  );
}

/**
 * `ConfirmDialog` stays mounted here and is shown through `open`. The question and both answers
 * belong to `modal.close`: `discard` gives the draft up, `keepFilling` returns to it.
 */
function DiscardQuestion({ modal: { close } }: RowModalBoxesProps) {
  // The selector limits redraws to changes of `asking`.
  const asking = useStore(close.store, (state) => state.asking);
  const { title, message, keepFilling, discard } = DISCARD_DRAFT_WORDS;
  return (
    <ConfirmDialog
      danger
      open={asking}
      title={title}
      message={message}
      cancelLabel={keepFilling}
      confirmLabel={discard}
      onConfirm={close.discard}
      onCancel={close.keepFilling}
    />
  );
}
