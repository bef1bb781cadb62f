/*
 * Renders the status lines of a task, each with a mark, its words and possibly a time. One clock
 * is obtained for the whole list and handed to the rows, where only the time subscribes to it. The
 * words are wrapped in a link component that receives the subtask which asked.
 */
import { formatSubtaskTime } from '@velmora/core/ai-agent/task/subtask-time';
import { type WorkStatusLine, workStatusSecondsOf } from '@velmora/core/ai-agent/task/work-status';
import type { SecondClock } from '@velmora/hooks/shared/second-clock';
import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { Icon } from '@velmora/ui/button/icon';
import { Spinner } from '@velmora/ui/status/spinner';
import { useStore } from 'zustand';
import { SubtaskQuestionLink } from '../approval/question-links';

/** The lines under the messages of a task that say what it is doing or waiting for. */
export function WorkStatus({ lines }: { lines: readonly WorkStatusLine[] }) {
  // The clock is requested as running only if some line has a time; an empty list gives false. The
  // hook must stay before the early return below.
  const clock = useSecondClock(lines.some((line) => line.timeOf !== null));
  if (lines.length === 0) return null;

  return (
    <ul data-test="work-status" className="mt-2 space-y-1 pl-10 text-sm text-muted sm:pl-11">
      {lines.map((line) => (
        <li key={line.key} data-test="work-status-line" className="flex items-start gap-2">
          <span className="flex h-5 w-4 shrink-0 items-center justify-center">
            <WorkStatusMarkOf mark={line.mark} />
          </span>
          <span className="min-w-0 wrap-anywhere">
            <SubtaskQuestionLink subtaskId={line.askedBy}>{line.words}</SubtaskQuestionLink>
          </span>
          <WorkStatusTime line={line} clock={clock} />
        </li>
      ))}
    </ul>
  );
}

/**
 * For 'none' nothing is drawn, but the caller's span keeps its fixed width, so the words of all
 * lines stay aligned.
 */
function WorkStatusMarkOf({ mark }: Pick<WorkStatusLine, 'mark'>) {
  switch (mark) {
    case 'moving':
      return <Spinner size="4" tone="quiet" />;
    case 'waiting':
      return <Icon name="clock" />;
    case 'paused':
      return <Icon name="alert" className="text-warning-ink" />;
    case 'none':
      return null;
  }
}

/** Only this component reads the clock, so that a tick renders no row again. */
function WorkStatusTime({ line, clock }: { line: WorkStatusLine; clock: SecondClock }) {
  // The selector returns the finished seconds and not the clock's time, so a tick that leaves the
  // number the same causes no render.
  const seconds = useStore(clock.store, ({ nowMs }) => workStatusSecondsOf(line, nowMs));
  if (seconds === null) return null;
  return (
    <span data-test="work-status-time" className="text-xs/5 whitespace-nowrap">
      {formatSubtaskTime(seconds)}
    </span>
  );
}
