/*
 * Shows unfinished goals first and puts the ended ones behind a fold. `goalsByEnd` makes the
 * split, and both halves use the same rows, so a goal looks the same on either side.
 */
import { goalsByEnd } from '@velmora/core/ai-agent/task/subtask-groups';
import { TASK_GOAL_STATE_LABELS, TASK_GOAL_STATE_TONES } from '@velmora/core/ai-agent/task/task-panel-words';
import type { TaskGoal } from '@velmora/core/ai-agent/task/task-rows';

import { TaskEndedFold } from './task-ended-fold';
import { TaskPill } from './task-pill';

export function TaskGoalList({ goals }: { goals: readonly TaskGoal[] }) {
  // With three goals of which one has ended, two rows show and the fold counts 1. An empty half
  // renders nothing, so no fold with a count of 0 appears.
  const { unfinished, ended } = goalsByEnd(goals);

  return (
    <div className="flex flex-col gap-2">
      {unfinished.length > 0 && <GoalRows goals={unfinished} />}
      {ended.length > 0 && (
        <TaskEndedFold count={ended.length}>
          <GoalRows goals={ended} />
        </TaskEndedFold>
      )}
    </div>
  );
}

/**
 * A goal without a state gets no pill, as the label and tone tables are keyed by state.
 */
function GoalRows({ goals }: { goals: readonly TaskGoal[] }) {
  return (
    <ul className="flex flex-col gap-2">
      {goals.map(({ id, title, state }) => (
        <li key={id} data-test="task-goal" className="flex items-start gap-2">
          <span data-test="task-goal-title" className="min-w-0 grow wrap-anywhere">
            {title}
          </span>
          {state && (
            <TaskPill tone={TASK_GOAL_STATE_TONES[state]} data-test="task-state">
              {TASK_GOAL_STATE_LABELS[state]}
            </TaskPill>
          )}
        </li>
      ))}
    </ul>
  );
}
