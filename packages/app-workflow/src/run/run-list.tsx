/*
 * Lists the runs of one workflow, a page at a time, with filters above and a pager below. A single
 * `useRunList` result feeds all three: the filters and the pager call its setters, and the rows
 * come from its `shown` page. A press on a row only reports the run to the caller, whose
 * `openRunId` then decides which row is marked.
 */
import { cn } from '@velmora/core/look/cn';
import { failedRead, noneWords, READING, loadedRead } from '@velmora/core/async/read';
import { formatDayAndTime } from '@velmora/core/time/time-words';
import { cutText } from '@velmora/core/text/cut-text';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import {
  RUN_MODE_LABELS,
  RUN_MODES,
  RUN_STATUS_LABELS,
  type RunStatus,
} from '@velmora/core/workflow/run/run-status';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { useNow } from '@velmora/hooks/shared/use-now';
import { useRunList, type RunList as RunListRead } from '@velmora/hooks/workflow/run/use-run-list';
import type { RunListStore } from '@velmora/hooks/workflow/run/run-list-store';
import { useTabComesBack } from '@velmora/shell/frame/use-tab-comes-back';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { LONGEST_LINE } from './long-text';
import { RunStatusDot } from './run-status-dot';

/**
 * The chips appear in this order. `null` stands for no filter by status and is drawn as 「全部」.
 */
const STATUS_CHIPS: readonly (RunStatus | null)[] = [
  null,
  'success',
  'failed',
  'running',
  'waiting',
  'cancelled',
];

/**
 * The empty value stands for no filter by mode. The filters hold null for that, so `RunFilters`
 * translates both ways: null becomes '' for the select, and '' becomes null again.
 */
const MODES = [
  { value: '', label: '所有方式' },
  ...RUN_MODES.map((mode) => ({ value: mode, label: RUN_MODE_LABELS[mode] })),
];

export interface RunListProps {
  /** Empty if no workflow is open. */
  workflowId: string;
  store: RunListStore;
  /** The past run whose graph is on the canvas. */
  openRunId: string | null;
  onOpenRun: (run: WorkflowRun) => void;
}

/** The 「執行紀錄」 column. */
export function RunList({ workflowId, store, openRunId, onOpenRun }: RunListProps) {
  const list = useRunList(store, workflowId);
  const { shown, failed, loading, filters } = list;
  // The text names the list in view. It differs for another workflow, status, mode or page, since
  // `filters` holds the last three, so the hook can tell a new list from new rows in the same one.
  // The `props` belong on the `ul` whose rows carry `data-row-id`.
  const { items, props } = useSteadyOrder(shown?.runs ?? [], `${workflowId} ${JSON.stringify(filters)}`);
  // A failure wins over loading, and loading over the rows. This affects only the line above the
  // list: the rows are drawn from `items` in each case, so those that `shown` still holds stay in
  // view during a reload.
  const read = failed
    ? failedRead('執行紀錄讀不到，請再試一次。', () => void list.reload())
    : loading
      ? READING
      : loadedRead(shown?.runs ?? []);
  // In another window, the person may have started a run by a test form or a webhook.
  useTabComesBack(() => void list.reload(), workflowId !== '');
  return (
    <>
      <RunFilters list={list} />
      <TooltipBox>
        <div className="min-h-0 flex-1 overflow-y-auto p-1.5">
          <ReadLine
            read={read}
            none={noneWords('還沒有執行過。')}
            reading="載入中…"
            size="xs"
            className="px-2 py-1.5"
          />
          <ul {...props} aria-label="執行紀錄">
            {items.map((run) => (
              <li key={run.id} data-row-id={run.id}>
                <RunRow run={run} isOpen={run.id === openRunId} onOpen={onOpenRun} />
              </li>
            ))}
          </ul>
        </div>
      </TooltipBox>
      <RunPager list={list} />
    </>
  );
}

/**
 * The total is left out before the first read and when it is 0. A status chip is compared with the
 * filter directly, so with a null status just the first chip is pressed.
 */
function RunFilters({ list: { filters, shown, setStatus, setMode } }: { list: RunListRead }) {
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-x-1 gap-y-1.5 border-b border-line px-1.5 py-2">
      <div role="group" aria-label="狀態" className="contents">
        {STATUS_CHIPS.map((status) => (
          <button
            key={status}
            type="button"
            aria-pressed={status === filters.status}
            onClick={() => setStatus(status)}
            className={cn(
              'h-6 cursor-pointer rounded-md px-1.5 text-xs whitespace-nowrap transition-colors',
              status === filters.status
                ? 'bg-primary-wash text-primary-ink'
                : 'text-muted hover:bg-surface-hover hover:text-ink',
            )}
          >
            {status === null ? '全部' : RUN_STATUS_LABELS[status]}
          </button>
        ))}
      </div>
      <div className="ml-auto flex items-center gap-2">
        <SelectGroup
          aria-label="執行方式"
          value={filters.mode ?? ''}
          options={MODES}
          onChange={(mode) => setMode(mode === '' || mode === null ? null : String(mode))}
          className="h-6 w-auto px-2 py-0 text-xs"
        />
        {shown !== undefined && shown.total > 0 && (
          <span className="text-xs whitespace-nowrap text-muted">共 {shown.total} 次</span>
        )}
      </div>
    </div>
  );
}

function RunRow({
  run,
  isOpen,
  onOpen,
}: {
  run: WorkflowRun;
  isOpen: boolean;
  onOpen: (run: WorkflowRun) => void;
}) {
  // The words depend on the present time as well as on `created_at`, so they are made from the
  // `now` that the hook passes in.
  const when = useNow((now) => formatDayAndTime(run.created_at, now));
  // No error, or an empty one, draws nothing. A longer one is cut to `LONGEST_LINE`, and the
  // tooltip gets the same cut text, so the row does not hold the whole message.
  const error = run.error && cutText(run.error, LONGEST_LINE, '…');
  return (
    <button
      type="button"
      aria-current={isOpen || undefined}
      onClick={() => onOpen(run)}
      className={cn(
        'flex w-full cursor-pointer gap-2 rounded-md px-2 py-1.5 text-left text-sm -outline-offset-2 transition-colors',
        isOpen ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
      )}
    >
      <span className="flex h-5 items-center">
        <RunStatusDot status={run.status} label={run.status_label} />
      </span>
      {/* In a narrow column, the reason of a failure is on its own line. */}
      <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2">
        <span className="flex max-w-full items-center gap-2">
          <span className="shrink-0">{when}</span>
          {run.mode_label && <Pill>{run.mode_label}</Pill>}
          <span data-tip="觸發者" className="max-w-20 min-w-0 truncate text-muted">
            {run.trigger_label ?? '—'}
          </span>
        </span>
        {error && (
          <span data-tip={error} className="min-w-0 flex-1 basis-40 truncate text-xs/5 text-danger-ink">
            {error}
          </span>
        )}
      </span>
    </button>
  );
}

function RunPager({ list: { filters, shown, goToPage } }: { list: RunListRead }) {
  const { page } = filters;
  // Until a page was read, page 1 counts as the last one, which keeps the pager hidden at the
  // start.
  const lastPage = shown?.lastPage ?? 1;
  // On page 1 of 3, only the way forward is open. On page 4 of 3, as may happen when there are
  // fewer runs than before, `hasAfter` is false but `hasBefore` is true, so the person can still
  // go back.
  const [hasBefore, hasAfter] = [page > 1, page < lastPage];
  if (!hasBefore && !hasAfter) return null;
  return (
    <nav
      aria-label="執行紀錄的頁"
      className="flex shrink-0 items-center justify-center gap-2 border-t border-line py-1 text-xs text-muted"
    >
      <IconButton label="上一頁" disabled={!hasBefore} onClick={() => goToPage(page - 1)}>
        <Icon name="chevronLeft" />
      </IconButton>
      {page} / {lastPage}
      <IconButton label="下一頁" disabled={!hasAfter} onClick={() => goToPage(page + 1)}>
        <Icon name="chevronRight" />
      </IconButton>
    </nav>
  );
}
