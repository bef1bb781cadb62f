import type { OwnedScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  SCHEDULED_WORK_LIST_READ_FAILED,
  scheduledWorkNextLine,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { cn } from '@velmora/core/cn';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';

import { ROW_CLASS } from '../conversation/row-parts';

export interface ScheduledWorkListProps extends ReadFailureProps {
  rows: readonly OwnedScheduledWorkRow[];
  loaded: boolean;
  openId: string | null;
  onOpen(workflowId: string): void;
}

interface ReadFailureProps {
  loadFailed: boolean;
  needsConnection: boolean;
  onRetry(): void;
}

export function ScheduledWorkList({ rows, loaded, openId, onOpen, ...read }: ScheduledWorkListProps) {
  // A read that failed or was not sent must never look like an empty list.
  if (loaded && rows.length === 0 && !read.loadFailed && !read.needsConnection) {
    return (
      <StatusText data-test="scheduled-work-empty" className="px-4 py-8 text-center">
        還沒有排程工作。按「新增排程工作」，或在 AI 對話中告訴 AI 要定期做什麼。
      </StatusText>
    );
  }

  return (
    <>
      <ReadFailure {...read} />
      {rows.map((row) => (
        <button
          key={row.workflow_id}
          type="button"
          data-test="scheduled-work-list-row"
          aria-current={row.workflow_id === openId || undefined}
          onClick={() => onOpen(row.workflow_id)}
          className={cn(
            ROW_CLASS,
            'block',
            row.workflow_id === openId ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
          )}
        >
          <span className="block truncate">{row.name}</span>
          <span className="block truncate text-xs/5 text-muted">{scheduledWorkNextLine(row)}</span>
        </button>
      ))}
    </>
  );
}

function ReadFailure({ loadFailed, needsConnection, onRetry }: ReadFailureProps) {
  if (needsConnection) {
    return (
      <StatusText role="status" data-test="scheduled-work-needs-connection" className="px-3 py-2">
        {NEEDS_CONNECTION_TO_VIEW_WORDS}
      </StatusText>
    );
  }
  if (!loadFailed) return null;

  return (
    <div data-test="scheduled-work-read-failed" className="flex items-center justify-between gap-2 px-3 py-2">
      <StatusText tone="error" role="alert">
        {SCHEDULED_WORK_LIST_READ_FAILED}
      </StatusText>
      <Button variant="outline" size="toolbar" onClick={() => onRetry()}>
        再試一次
      </Button>
    </div>
  );
}
