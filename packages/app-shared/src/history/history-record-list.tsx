/*
 * Lists the versions as buttons, marks the picked one and reports the id of a pressed one. The
 * picked id is owned by the parent, so a press changes the marking only once the parent passes a
 * new `pickedId`. Each row gets the whole list along with its own record, because the words about
 * a restored version are worked out from both.
 */
import {
  recordMadeBy,
  recordRestoredFrom,
  recordTime,
  recordWho,
} from '@velmora/core/history/history-record-words';
import { cn } from '@velmora/core/look/cn';
import type { HistoryRecord } from '@velmora/core/history/history-record';

export interface HistoryRecordListProps {
  /**
   * Shown in the order given. The ids must be unique, since they serve as React keys and decide
   * which row is marked.
   */
  records: readonly HistoryRecord[];
  /** The record whose content is shown. */
  pickedId: string | null;
  /**
   * Turns off the buttons of all rows together. If it is left out, they can be pressed.
   */
  disabled?: boolean;
  /**
   * Also called when the row that is already picked is pressed again.
   */
  onPick: (id: string) => void;
}

export function HistoryRecordList({ records, pickedId, disabled, onPick }: HistoryRecordListProps) {
  return (
    <ul className="flex max-h-[60vh] w-full shrink-0 flex-col gap-0.5 overflow-y-auto md:w-64">
      {records.map((record) => (
        <li key={record.id}>
          <button
            type="button"
            disabled={disabled}
            aria-current={record.id === pickedId}
            data-test="history-row"
            className={cn(
              'block w-full cursor-pointer rounded-md px-2 py-1.5 text-left -outline-offset-2 transition-colors disabled:cursor-default',
              record.id === pickedId ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
            )}
            onClick={() => onPick(record.id)}
          >
            <HistoryRecordRow record={record} records={records} />
          </button>
        </li>
      ))}
    </ul>
  );
}

export interface HistoryRecordRowProps {
  record: HistoryRecord;
  /** The whole list. A restored version uses it to name its source. */
  records: readonly HistoryRecord[];
}

/** One record of the list. It consists of spans, so that it can be inside a button. */
export function HistoryRecordRow({ record, records }: HistoryRecordRowProps) {
  // Empty words here or in `restoredFrom` leave out their line, so a row has one to three parts.
  // Time and person share the first: the time keeps its full width, and a long name is cut off.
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
