import type { HistoryRecord } from '@velmora/core/history/history-record';
import {
  recordMadeBy,
  recordRestoredFrom,
  recordTime,
  recordWho,
} from '@velmora/core/history/history-record-words';

export interface HistoryRecordRowProps {
  record: HistoryRecord;
  /** The whole list. A restored version uses it to name its source. */
  records: readonly HistoryRecord[];
}

/** One record of the list. It consists of spans, so that it can be inside a button. */
export function HistoryRecordRow({ record, records }: HistoryRecordRowProps) {
  const madeBy = recordMadeBy(record);
  const restoredFrom = recordRestoredFrom(record, records);
  return (
    <>
      <span className="flex gap-2 text-sm">
        <span data-test="history-row-time" className="shrink-0">
          {recordTime(record.created_at)}
        </span>
        <span data-test="history-row-who" className="truncate">
          {recordWho(record)}
        </span>
      </span>
      {madeBy && (
        <span data-test="history-row-made-by" className="block truncate text-xs text-muted">
          {madeBy}
        </span>
      )}
      {restoredFrom && (
        <span data-test="history-row-restored" className="block text-xs text-primary-ink">
          {restoredFrom}
        </span>
      )}
    </>
  );
}
