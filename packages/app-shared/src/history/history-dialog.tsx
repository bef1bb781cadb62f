/*
 * Shows the saved versions of some content in a modal, with the list on one side and the picked
 * version on the other. The state of reading, picking and restoring lives in `useHistoryRestore`;
 * the markup here turns that state into messages, a list and a confirmation, and sends each press
 * back to the hook. A row's id goes to `choose`, which leads to `picked`. The restore button goes
 * to `pressRestore`, and the question that may follow is settled through `answerAsking`. What a
 * version looks like is left to the caller's `renderRecord`.
 */
import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import {
  HISTORY_TITLE,
  NO_HISTORY_RECORDS,
  RESTORE_ASK,
  RESTORE_CONFIRM_LABEL,
  RESTORE_LABEL,
  RESTORE_OVER_UNSAVED,
} from '@velmora/core/history/history-rules';
import { failedRead, READING, loadedRead } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useHistoryRestore, type HistoryRestoreInput } from '@velmora/hooks/history/use-history-restore';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import type { ReactNode } from 'react';
import { HistoryPickedRecord } from './history-picked-record';
import { HistoryRecordList } from './history-record-list';

/**
 * Besides the fields below, the host passes the fields of `HistoryRestoreInput`, which go to the
 * hook untouched. The defaults differ on purpose: without `canRestore` the dialog is read-only,
 * while without `canPressRestore` the button can be pressed.
 */
export interface HistoryDialogProps extends HistoryRestoreInput {
  /** Whether the person may restore a version. */
  canRestore?: boolean;
  /** Whether the host's form has unsaved changes. */
  dirty?: boolean;
  /** False while the host cannot accept restored content. */
  canPressRestore?: boolean;
  /** Names what restoring the record would not change. */
  restoreNote?: (record: WholeHistoryRecord) => string | null;
  /**
   * Draws the content of the picked record. It is not called while no record is picked.
   */
  renderRecord: (record: WholeHistoryRecord) => ReactNode;
}

/** The 版本紀錄 dialog for any kind of content. Mount it only while it is open, so that the list is read each time. */
export function HistoryDialog({
  canRestore = false,
  dirty = false,
  canPressRestore = true,
  restoreNote,
  renderRecord,
  ...input
}: HistoryDialogProps) {
  // `input` is whatever the parameter list did not take out. A new prop meant for the dialog alone
  // must be named there, or it ends up in the hook's input.
  const history = useHistoryRestore(input);
  const { records, picked, status, note } = history;

  // With no records, either the error or the reading line is shown, not both. A failed first read
  // thus gives the error with a retry that calls `load`. If something fails while three records
  // are listed, the error has no retry and the three rows stay below it. `dirty` is used twice: it
  // goes to `pressRestore` with the host's note, and it picks the wording of the confirmation.
  return (
    <ModalShell
      title={HISTORY_TITLE}
      onClose={history.requestClose}
      widthClass="max-w-4xl"
      // The minimum height fits most records, so that the list does not move under the pointer.
      bodyClass="flex min-h-[min(26rem,60vh)] flex-col gap-3 p-4"
    >
      {status.error && (
        <ReadFailed
          read={failedRead(status.error, records.length === 0 ? () => void history.load() : undefined)}
          data-test="history-error"
        />
      )}
      {records.length === 0 && status.error === '' && (
        <div className="m-auto">
          <ReadLine
            read={status.busy ? READING : loadedRead(records)}
            none={NO_HISTORY_RECORDS}
            reading="載入中…"
            data-test="history-empty"
            centered
          />
        </div>
      )}
      {records.length > 0 && (
        <div className="flex grow flex-col gap-4 md:flex-row">
          <HistoryRecordList
            records={records}
            pickedId={picked?.id ?? null}
            onPick={(id) => void history.choose(id)}
          />
          {picked ? (
            <HistoryPickedRecord
              record={picked}
              renderRecord={renderRecord}
              skipped={history.skipped}
              nothingToDo={history.nothingToDo}
              canRestore={canRestore}
              restoreDisabled={status.busy || !canPressRestore}
              onRestore={() => void history.pressRestore(dirty, restoreNote?.(picked) ?? null)}
            />
          ) : (
            <StatusText className="m-auto">點左邊的一筆，看看那時候的內容。</StatusText>
          )}
        </div>
      )}
      <ConfirmDialog
        open={history.asking}
        title={RESTORE_LABEL}
        message={dirty ? RESTORE_OVER_UNSAVED : RESTORE_ASK}
        confirmLabel={RESTORE_CONFIRM_LABEL}
        onConfirm={() => void history.answerAsking(true)}
        onCancel={() => void history.answerAsking(false)}
      >
        {note && (
          <StatusText tone="warning" data-test="history-restore-locked">
            {toVisibleText(note)}
          </StatusText>
        )}
      </ConfirmDialog>
    </ModalShell>
  );
}
