import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import {
  RESTORE_LABEL,
  RESTORE_NOTHING_TO_DO,
  RESTORE_SKIPPED_LEAD,
  type RestoreOutcome,
} from '@velmora/core/history/history-rules';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Alert } from '@velmora/ui/modal/alert';
import type { ReactNode } from 'react';

export interface HistoryPickedRecordProps extends RestoreOutcome {
  record: WholeHistoryRecord;
  renderRecord: (record: WholeHistoryRecord) => ReactNode;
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
      {/* Keyed, so that another record is shown from its top. The keyboard can scroll it. */}
      <div
        key={record.id}
        tabIndex={0}
        data-test="history-content"
        className="max-h-[55vh] grow overflow-y-auto rounded-md border border-line p-4"
      >
        {renderRecord(record)}
      </div>
      {skipped.length > 0 && (
        <Alert tone="warn" role="status" data-test="history-skipped">
          <p>{RESTORE_SKIPPED_LEAD}</p>
          <ul className="mt-1 list-disc pl-5">
            {skipped.map((part, at) => (
              <li key={at}>{part}</li>
            ))}
          </ul>
        </Alert>
      )}
      {nothingToDo && (
        <StatusText role="status" data-test="history-nothing-to-do">
          {RESTORE_NOTHING_TO_DO}
        </StatusText>
      )}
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
