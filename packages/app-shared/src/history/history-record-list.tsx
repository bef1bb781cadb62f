import { cn } from '@velmora/core/look/cn';
import type { HistoryRecord } from '@velmora/core/history/history-record';
import { HistoryRecordRow } from './history-record-row';

export interface HistoryRecordListProps {
  records: readonly HistoryRecord[];
  /** The record whose content is shown. */
  pickedId: string | null;
  disabled?: boolean;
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
