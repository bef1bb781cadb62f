/*
 * Shows the scheduled work in the sidebar, below a line about the state of its read. A missing
 * connection and a failed read each have their own line, and the line for reading or for an empty
 * list appears only if neither applies. The rows are rendered whatever these flags say, so that
 * rows already held stay usable when a later read fails.
 */
import { SteadyRows } from '@velmora/app-shared/layout/steady-rows';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import type { OwnedScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  SCHEDULED_WORK_LIST_READ_FAILED,
  scheduledWorkNextLine,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { cn } from '@velmora/core/look/cn';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { failedRead, heldRows, noneWords } from '@velmora/core/async/read';
import { StatusText } from '@velmora/ui/form/status-text';

import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useMemo } from 'react';
import { ROW_CLASS } from '../conversation/row-parts';

const NO_SCHEDULED_WORK = noneWords(
  '還沒有排程工作。按「新增排程工作」，或在 AI 對話中告訴 AI 要定期做什麼。',
);

export interface ScheduledWorkListProps {
  rows: readonly OwnedScheduledWorkRow[];
  /**
   * Goes to `heldRows` together with the rows, since an empty array alone does not say whether the
   * read has finished.
   */
  loaded: boolean;
  loadFailed: boolean;
  needsConnection: boolean;
  onRetry(): void;
  /**
   * The `workflow_id` of the open row, or null. The row that matches is coloured and marked with
   * `aria-current`.
   */
  openId: string | null;
  onOpen(workflowId: string): void;
}

export function ScheduledWorkList({
  rows,
  loaded,
  loadFailed,
  needsConnection,
  openId,
  onRetry,
  onOpen,
}: ScheduledWorkListProps) {
  // Gives each row an `id`, so { workflow_id: 'w1' } becomes { id: 'w1', row }. That id is the
  // React key, the value compared with `openId` and the argument of `onOpen`, so it must be unique
  // in the list. The memo keeps the same array while `rows` is unchanged.
  const keyed = useMemo(() => rows.map((row) => ({ id: row.workflow_id, row })), [rows]);
  // The first two conditions are independent, so both lines can show at once. For rows that are
  // not open, `aria-current` is undefined, which leaves the attribute out instead of writing
  // "false".
  return (
    <>
      {needsConnection && (
        <StatusText role="status" data-test="scheduled-work-needs-connection" className="px-3 py-2">
          {NEEDS_CONNECTION_TO_VIEW_WORDS}
        </StatusText>
      )}
      {loadFailed && (
        <ReadFailed
          read={failedRead(SCHEDULED_WORK_LIST_READ_FAILED, onRetry)}
          data-test="scheduled-work-read-failed"
          className="justify-between px-3 py-2"
        />
      )}
      {!needsConnection && !loadFailed && (
        <ReadLine
          read={heldRows(rows, loaded)}
          none={NO_SCHEDULED_WORK}
          reading={<SidebarSkeleton />}
          data-test="scheduled-work-empty"
          centered
          className="px-4 py-8"
        />
      )}
      <SteadyRows rows={keyed}>
        {({ id, row }) => (
          <button
            key={id}
            type="button"
            data-row-id={id}
            data-test="scheduled-work-list-row"
            aria-current={id === openId || undefined}
            onClick={() => onOpen(id)}
            className={cn(
              ROW_CLASS,
              'block',
              id === openId ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
            )}
          >
            <span className="block truncate">{row.name}</span>
            <span className="block truncate text-xs/5 text-muted">{scheduledWorkNextLine(row)}</span>
          </button>
        )}
      </SteadyRows>
    </>
  );
}
