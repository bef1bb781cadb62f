/*
 * Shows how far the Subtasks of a task have come, grouped by goal, with the ended groups inside a
 * fold below the unfinished ones. One clock is created at the top and handed down to every row,
 * where `SubtaskTime` alone subscribes to it. The lists above it therefore aren't rendered again
 * for each tick.
 */
import { useStore } from 'zustand';

import { type ModelWords, subtaskRunText } from '@velmora/core/ai-agent/model-words';
import {
  hasRunningSubtask,
  subtaskCountOf,
  type SubtaskGroup,
  subtaskGroupsByEnd,
} from '@velmora/core/ai-agent/task/subtask-groups';
import { formatSubtaskTime, subtaskTimeOf } from '@velmora/core/ai-agent/task/subtask-time';
import {
  NO_GOAL_TITLE,
  SUBTASK_STATE_LABELS,
  SUBTASK_STATE_TONES,
} from '@velmora/core/ai-agent/task/task-panel-words';
import type { Subtask, SubtaskState } from '@velmora/core/ai-agent/task/task-rows';
import type { SecondClock } from '@velmora/hooks/shared/second-clock';
import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { Spinner } from '@velmora/ui/status/spinner';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';

import { SubtaskQuestionLink } from '../conversation/approval/question-links';
import { TaskEndedFold } from './task-ended-fold';
import { TaskPill } from './task-pill';

export interface TaskProgressListProps {
  groups: readonly SubtaskGroup[];
  modelWords: ModelWords;
}

/** Lists the Subtasks under their goals. */
export function TaskProgressList({ groups, modelWords }: TaskProgressListProps) {
  // The hook has to be called on every render, so whether a Subtask is running is passed in as a
  // flag instead of deciding on the call.
  const clock = useSecondClock(hasRunningSubtask(groups));
  // The fold is drawn only when there are ended groups, and its number counts their Subtasks, not
  // the groups: two ended groups with three and four Subtasks show 7.
  const { unfinished, ended } = subtaskGroupsByEnd(groups);

  return (
    <TooltipBox>
      <div className="flex flex-col gap-3">
        <SubtaskGroups groups={unfinished} modelWords={modelWords} clock={clock} />
        {ended.length > 0 && (
          <TaskEndedFold count={subtaskCountOf(ended)}>
            <SubtaskGroups groups={ended} modelWords={modelWords} clock={clock} />
          </TaskEndedFold>
        )}
      </div>
    </TooltipBox>
  );
}

/**
 * The group without a goal gets an empty key and the fallback title. At most one such group may be
 * in `groups`, or two siblings would share a key.
 */
function SubtaskGroups({ groups, modelWords, clock }: TaskProgressListProps & { clock: SecondClock }) {
  return groups.map(({ goal, subtasks }) => (
    <div key={goal?.id ?? ''} data-test="task-progress-group">
      <h5 data-test="task-progress-heading" className="mb-1 text-xs font-semibold wrap-anywhere text-muted">
        {goal?.title ?? NO_GOAL_TITLE}
      </h5>
      <ul className="flex flex-col gap-2">
        {subtasks.map((subtask) => (
          <li key={subtask.id} data-test="task-subtask" className="flex items-start gap-2">
            <SubtaskText subtask={subtask} modelWords={modelWords} />
            <SubtaskTime subtask={subtask} clock={clock} />
            {subtask.state && <SubtaskStateMark state={subtask.state} />}
          </li>
        ))}
      </ul>
    </div>
  ));
}

/**
 * The tip is left off when there is no run text, because React omits an attribute that is
 * `undefined`. The title gets a Subtask id for its question link only in the state
 * 'awaiting_approval'; in other states the link component receives `undefined`.
 */
function SubtaskText({ subtask, modelWords }: { subtask: Subtask; modelWords: ModelWords }) {
  return (
    <div
      data-test="task-subtask-text"
      data-tip={subtaskRunText(subtask, modelWords) ?? undefined}
      className="min-w-0 grow"
    >
      <p data-test="task-subtask-title" className="wrap-anywhere">
        <SubtaskQuestionLink subtaskId={subtask.state === 'awaiting_approval' ? subtask.id : undefined}>
          {subtask.title}
        </SubtaskQuestionLink>
      </p>
      <p className="flex items-center gap-1.5 text-xs/5 text-muted">
        <span data-test="task-subtask-carrier" className="truncate">
          {subtask.carrier_name}
        </span>
        {subtask.is_specialist && (
          <TaskPill data-test="task-specialist" className="bg-petal-purple-wash text-ink">
            專家
          </TaskPill>
        )}
      </p>
    </div>
  );
}

/** Only the value of a running Subtask changes with the clock, so that a tick renders nothing else again. */
function SubtaskTime({ subtask, clock }: { subtask: Subtask; clock: SecondClock }) {
  // The selector returns a number or null, which zustand compares with the last result. A row
  // whose value is the same after a tick isn't rendered again, so the selector must not return a
  // fresh object.
  const seconds = useStore(clock.store, ({ nowMs }) => subtaskTimeOf(subtask, nowMs));
  // Only null hides the time. A Subtask at 0 seconds still shows one.
  if (seconds === null) return null;

  return (
    <span data-test="task-subtask-time" className="shrink-0 text-xs/5 whitespace-nowrap text-muted">
      {formatSubtaskTime(seconds)}
    </span>
  );
}

/**
 * A running Subtask shows a spinner, so its state word moves into the accessible label and the
 * tip. Other states show the word itself in a coloured pill. Both forms carry the same `data-test`
 * and `data-state`.
 */
function SubtaskStateMark({ state }: { state: SubtaskState }) {
  const words = SUBTASK_STATE_LABELS[state];

  return state === 'running' ? (
    <span
      role="img"
      aria-label={words}
      data-tip={words}
      data-test="task-state"
      data-state={state}
      className="flex h-5 shrink-0 items-center"
    >
      <Spinner size="3.5" tone="quiet" />
    </span>
  ) : (
    <TaskPill tone={SUBTASK_STATE_TONES[state]} data-test="task-state" data-state={state}>
      {words}
    </TaskPill>
  );
}
