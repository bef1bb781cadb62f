/*
 * Arranges the Subtasks of a task for display: first grouped by goal, then split into unfinished
 * and ended ones, with counts and checks over the groups. The order by position is set when the
 * groups are made, and the later filters keep it. Groups without Subtasks are left out at both
 * steps.
 */
import { ENDED_SUBTASK_STATES, type Subtask, type TaskGoal } from './task-rows';

export interface SubtaskGroup {
  /** Null for the group of Subtasks that belong to no listed goal. */
  goal: TaskGoal | null;
  subtasks: Subtask[];
}

export interface ByEnd<Row> {
  unfinished: Row[];
  ended: Row[];
}

export function subtasksByGoal(goals: readonly TaskGoal[], subtasks: readonly Subtask[]): SubtaskGroup[] {
  const ordered = inPositionOrder(subtasks);
  // Null is part of the type so that the goal_id of a Subtask without a goal can be looked up as
  // well.
  const goalIds = new Set<string | null>(goals.map((goal) => goal.id));
  // The goals keep their given order, and the group without a goal comes last. It also takes
  // Subtasks whose goal is not in the list, so none is lost.
  return [
    ...goals.map((goal) => ({ goal, subtasks: ordered.filter((subtask) => subtask.goal_id === goal.id) })),
    { goal: null, subtasks: ordered.filter((subtask) => !goalIds.has(subtask.goal_id)) },
  ].filter(hasSubtasks);
}

export function subtaskGroupsByEnd(groups: readonly SubtaskGroup[]): ByEnd<SubtaskGroup> {
  // A goal with one running and two ended Subtasks appears on both sides, with one and two
  // Subtasks. The groups are new objects, so the given ones stay whole.
  const side = (ended: boolean) =>
    groups
      .map(({ goal, subtasks }) => ({ goal, subtasks: subtasks.filter((each) => hasEnded(each) === ended) }))
      .filter(hasSubtasks);
  return { unfinished: side(false), ended: side(true) };
}

export function goalsByEnd(goals: readonly TaskGoal[]): ByEnd<TaskGoal> {
  // Dropped goals count as ended, just like done ones.
  const isEnded = ({ state }: TaskGoal) => state === 'done' || state === 'dropped';
  return { unfinished: goals.filter((goal) => !isEnded(goal)), ended: goals.filter(isEnded) };
}

export function subtaskCountOf(groups: readonly { subtasks: readonly unknown[] }[]): number {
  return groups.reduce((count, group) => count + group.subtasks.length, 0);
}

export function endedSubtaskCount(groups: readonly SubtaskGroup[]): number {
  return groups.reduce((count, group) => count + group.subtasks.filter(hasEnded).length, 0);
}

export function hasRunningSubtask(groups: readonly SubtaskGroup[]): boolean {
  return groups.some((group) => group.subtasks.some((subtask) => subtask.state === 'running'));
}

export function hasReadyingSubtask(groups: readonly SubtaskGroup[]): boolean {
  return groups.some((group) => group.subtasks.some((subtask) => subtask.readying_since !== null));
}

export function inPositionOrder(subtasks: readonly Subtask[]): Subtask[] {
  // Sorts a copy, because the given list is read-only. Subtasks with equal positions keep their
  // order.
  return subtasks.toSorted((first, second) => first.position - second.position);
}

const hasSubtasks = (group: SubtaskGroup) => group.subtasks.length > 0;
/**
 * A Subtask whose state is null counts as unfinished.
 */
const hasEnded = ({ state }: Subtask) => state !== null && ENDED_SUBTASK_STATES.includes(state);
