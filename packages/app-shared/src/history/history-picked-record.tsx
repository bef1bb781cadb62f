/*
 * Shows one version in a box that scrolls by itself, then the notes about the last restore, then
 * the button that restores the version. It keeps no state: the outcome and both restore flags come
 * from the parent, and a press only calls `onRestore`.
 */
import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { RESTORE_LABEL, type RestoreOutcome } from '@velmora/core/history/history-rules';
import { Button } from '@velmora/ui/button/button';
import type { ReactNode } from 'react';
import { RestoreOutcomeNotes } from './restore-outcome-notes';

export interface HistoryPickedRecordProps extends RestoreOutcome {
  record: WholeHistoryRecord;
  renderRecord: (record: WholeHistoryRecord) => ReactNode;
  /**
   * False removes the button altogether, while `restoreDisabled` leaves it in view but not
   * pressable. The content can be read in both cases.
   */
  canRestore: boolean;
  restoreDisabled: boolean;
  onRestore: () => void;
}

export function HistoryPickedRecord({
  record,
  renderRecord,
  skipped,
  nothingToDo,
  canRestore,
  restoreDisabled,
  onRestore,
}: HistoryPickedRecordProps) {
  return (
    <div className="flex min-w-0 grow flex-col gap-3">
      {/* With this key, another record is shown from its top. The keyboard can scroll it. */}
      <div
        key={record.id}
        tabIndex={0}
        data-test="history-content"
        className="max-h-[55vh] grow overflow-y-auto rounded-md border border-line p-4"
      >
        {renderRecord(record)}
      </div>
      <RestoreOutcomeNotes skipped={skipped} nothingToDo={nothingToDo} />
      {canRestore && (
        <Button
          disabled={restoreDisabled}
          data-test="history-restore"
          className="self-end"
          onClick={() => onRestore()}
        >
          {RESTORE_LABEL}
        </Button>
      )}
    </div>
  );
}
