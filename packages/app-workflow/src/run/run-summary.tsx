/*
 * Renders the head of a run: its error and warning, a bar with the status and one action, and
 * hints below the bar. The parent hands in the record and the state of stopping and retrying, and
 * gets the clicks back through callbacks. From these values the component works out whether stop
 * or retry is offered, and the two exclude each other. The notes on what a retry does appear only
 * together with its button.
 */
import { cn } from '@velmora/core/look/cn';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { isRunGoing, type RunMode, type RunStatus } from '@velmora/core/workflow/run/run-status';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useJustShown } from '@velmora/ui/button/use-just-shown';
import { StatusText } from '@velmora/ui/form/status-text';
import { Pill } from '@velmora/ui/status/pill';
import type { ReactNode } from 'react';
import { LongText } from './long-text';

/**
 * Statuses without an entry, such as `queued` or one unknown here, keep the plain look of the
 * pill. `satisfies` rejects a key that is not a `RunStatus`, while the wider declared type still
 * allows a lookup with any text.
 */
const PILL_CLASS: Readonly<Record<string, string>> = {
  running: 'bg-primary-wash text-primary-ink',
  waiting: 'bg-warning-wash text-warning-ink',
  success: 'bg-success-wash text-success-ink',
  failed: 'bg-danger-wash text-danger-ink',
} satisfies Partial<Record<RunStatus, string>>;

const HINT_CLASS = 'px-3 pt-2';

export interface RunSummaryProps {
  run: WorkflowRun;
  /**
   * While this is true, the pill says 「停止中」 instead of the status and the stop button is disabled.
   * The parent must reset it, because nothing here does.
   */
  stopAsked: boolean;
  /** Whether the person may stop and retry the run. */
  canRun: boolean;
  /** The reason why a retry has to wait, or an empty text. */
  heldRetry: string;
  /** Whether the graph has unsaved changes. A retry runs without them. */
  hasUnsavedGraph: boolean;
  /** The duration of the run. */
  time: ReactNode;
  onStop: () => void;
  onRetry: () => void;
}

/** The status of the displayed run, with buttons to stop or retry it. */
export function RunSummary(props: RunSummaryProps) {
  const { run, stopAsked, canRun, heldRetry, hasUnsavedGraph, time, onStop, onRetry } = props;
  const isGoing = isRunGoing(run);
  // The hook stands left of `&&` so that it is called on every render, whatever `canRun` is. The
  // button tests `isGoing` again for `disabled`, so it cannot be pressed for a run that has ended,
  // even if it is still shown.
  const isStopShown = useJustShown(isGoing) && canRun;
  // A failed run with a text in `heldRetry` gets no button, only that text below the bar.
  const canRetry =
    canRun && !isStopShown && run.status === ('failed' satisfies RunStatus) && heldRetry === '';
  return (
    <>
      {run.error && (
        <LongText tone="error" className="mx-3 mt-3">
          {run.error}
        </LongText>
      )}
      {run.warning && <LongText tone="warning" className="mx-3 mt-3">{`提醒：${run.warning}`}</LongText>}
      {/* This stays in view while the column is scrolled, because it contains the stop button. */}
      <div className="top-0 z-1 flex flex-wrap items-center gap-x-2 gap-y-1 border-b border-line bg-surface-3 p-3 text-xs text-muted md:sticky">
        <Pill
          data-test="run-status"
          role="status"
          className={cn(Object.hasOwn(PILL_CLASS, run.status) && PILL_CLASS[run.status])}
        >
          {stopAsked ? '停止中' : run.status_label}
        </Pill>
        {run.mode_label && <Pill>{run.mode_label}</Pill>}
        {run.trigger_label && <span className="max-w-32 truncate">{run.trigger_label}</span>}
        {run.trigger_node && <span className="max-w-40 truncate">從「{run.trigger_node}」</span>}
        {time}
        {isStopShown && (
          <Button
            variant="outline"
            size="toolbar"
            disabled={stopAsked || !isGoing}
            className="ml-auto"
            onClick={onStop}
          >
            <Icon name="x" />
            {stopAsked ? '取消中…' : '停止'}
          </Button>
        )}
        {canRetry && (
          <Button variant="outline" size="toolbar" className="ml-auto" onClick={onRetry}>
            <Icon name="restore" />
            重試
          </Button>
        )}
      </div>
      {stopAsked && (
        <StatusText tone="warning" size="xs" role="status" className={HINT_CLASS}>
          已經送出停止了。正在跑的節點會先跑完，再停下來。
        </StatusText>
      )}
      {canRetry && (
        <StatusText size="xs" className={HINT_CLASS}>
          {run.mode === ('node' satisfies RunMode)
            ? '重試會單獨再執行一次這個節點。'
            : '重試會從出錯的節點重新開始，已經成功的節點直接沿用。'}
        </StatusText>
      )}
      {canRetry && hasUnsavedGraph && (
        <StatusText tone="warning" size="xs" role="status" className={HINT_CLASS}>
          還沒儲存的修改不會用在重試上。請先按「儲存」。
        </StatusText>
      )}
      {heldRetry !== '' && (
        <StatusText tone="warning" size="xs" role="status" className={HINT_CLASS}>
          {heldRetry}
        </StatusText>
      )}
    </>
  );
}
