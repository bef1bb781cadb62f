import type { ReplyEvents } from '@velmora/core/ai-agent/reply/reply-events';
import type { TaskContextKind, TaskGoalState, TaskOutputThing } from '@velmora/core/ai-agent/task/task-rows';
import type { SubtaskPlan } from '../work/task-board';
import type { ToolUse } from '../work/work';

/** One step of a test's script. Steps are plain data, so that a test in Chromium can send them. */
export type ScriptStep =
  /** One `text` event. */
  | { say: string }
  /** A whole piece of thinking: its start, its text and its end. */
  | { think: string }
  /** A call and its result. With `approval` it asks first; a rejection plays `ifRejected` and ends these steps. */
  | {
      tool: ToolUse;
      result?: Record<string, unknown>;
      fails?: true;
      holdAt?: string;
      ifRejected?: ScriptStep[];
    }
  /** Any one event. The saved message holds what it adds. */
  | { [Name in keyof ReplyEvents]: { event: Name; data: ReplyEvents[Name] } }[keyof ReplyEvents]
  /** Text that goes into the stream as it is, such as a broken line or half an event. */
  | { write: string }
  /** Waits until the test releases this name, or the job is stopped. */
  | { hold: string }
  /** Breaks the stream's connection. The job goes on, and its message is saved. */
  | { cut: true }
  /** Ends the job with an `error` event and no message. */
  | { fail: string }
  /** More keys for the message's metadata, such as `memory_changes`. */
  | { metadata: Record<string, unknown> }
  | { earlierSummary: string }
  | TaskStep;

/**
 * A step that only exists in a task: a script with one of them starts a task. Goals and Subtasks are named by their
 * titles.
 */
export type TaskStep =
  /** Adds the goal, or gives it a new state. Subtasks and outputs of later steps belong to it. */
  | { goal: string; state?: TaskGoalState }
  /** Plans the Subtask. With `steps` it is also carried out, whether it was planned before or not. */
  | { subtask: string; steps?: ScriptStep[]; plan?: Omit<SubtaskPlan, 'title' | 'goalId'> }
  | { writing: string; content: string }
  | { thing: string; type: TaskOutputThing; id: string; link?: string }
  | { context: string; kind?: TaskContextKind };
