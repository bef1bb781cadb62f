import * as v from 'valibot';
import type { TaskTone } from '../../ai-agent/task/task-panel-words';
import {
  SUBTASK_STATES,
  TASK_CONTEXT_KINDS,
  TASK_GOAL_STATES,
  TASK_OUTPUT_KINDS,
} from '../../ai-agent/task/task-rows';
import { idAsText, rowsOf } from '../../http/endpoint';
import { failureOf } from '../../http/request-failures';
import type { RunNodeRow } from './run-record';

/** A node of this type gives a task to an AI agent. The run waits until the task is finished. */
export const AI_ASSIGNMENT = 'aiAssignment';

const ASSIGNMENT_STATES = ['running', 'done', 'failed', 'cancelled'] as const;
type AssignmentState = (typeof ASSIGNMENT_STATES)[number];

export const ASSIGNMENT_STATE_LABELS: Record<AssignmentState, string> = {
  running: '進行中',
  done: '已完成',
  failed: '失敗',
  cancelled: '已取消',
};

export const ASSIGNMENT_STATE_TONES: Record<AssignmentState, TaskTone> = {
  running: 'blue',
  done: 'green',
  failed: 'red',
  cancelled: 'grey',
};

const textOrNull = v.fallback(v.nullable(v.string()), null);
/** Null for a value that this build does not know. */
const oneOf = <const Words extends readonly string[]>(words: Words) =>
  v.fallback(v.nullable(v.picklist(words)), null);

const goalShape = v.object({ id: idAsText, title: v.string() });

/** The progress of the task that a node has given to an AI agent. */
export const runAssignmentShape = v.object({
  state: oneOf(ASSIGNMENT_STATES),
  /** Why it failed. */
  reason: textOrNull,
  is_going: v.fallback(v.boolean(), false),
  goals: rowsOf(v.object({ ...goalShape.entries, state: oneOf(TASK_GOAL_STATES) })),
  /** The subtasks, grouped by goal. */
  progress: rowsOf(
    v.object({
      /** Null for subtasks without a goal. */
      goal: v.nullable(goalShape),
      subtasks: rowsOf(
        v.object({
          title: v.string(),
          /** The name of the agent or specialist who works on it. */
          carrier: v.fallback(v.string(), ''),
          is_specialist: v.fallback(v.boolean(), false),
          /** The name of the model. `thinking_level` is the name of its level. */
          model: textOrNull,
          thinking_level: textOrNull,
          /** How long it took, in seconds. Null until it has ended. */
          seconds: v.fallback(v.nullable(v.number()), null),
          state: oneOf(SUBTASK_STATES),
        }),
      ),
    }),
  ),
  outputs: rowsOf(
    v.object({ id: idAsText, title: v.string(), link: textOrNull, kind: oneOf(TASK_OUTPUT_KINDS) }),
  ),
  context: rowsOf(v.object({ id: idAsText, kind: oneOf(TASK_CONTEXT_KINDS), content: v.string() })),
});

export type RunAssignment = v.InferOutput<typeof runAssignmentShape>;

export const showsAssignmentProgress = ({ node_type: type }: Pick<RunNodeRow, 'node_type'>): boolean =>
  type === AI_ASSIGNMENT;

/** If the site responds with 404, the node may have just started and not given its task to the agent yet. */
export function assignmentReadFailure(error: unknown, { status }: Pick<RunNodeRow, 'status'>): string {
  if (failureOf(error)?.status !== 404) return '讀不到委託進度，請再試一次。';
  return status === 'running' ? '委託還沒開始。' : '找不到這次委託的進度。';
}
