// The synced rows that describe the agent's work in a Task Conversation. A state or kind that this build does not know
// becomes null, and is not shown.

export const TASK_GOAL_STATES = ['in_progress', 'done', 'dropped'] as const;
export const SUBTASK_STATES = ['todo', 'running', 'awaiting_approval', 'done', 'failed'] as const;
export const TASK_OUTPUT_KINDS = ['writing', 'app_thing'] as const;
export const TASK_OUTPUT_THINGS = ['asset', 'document', 'dataset', 'board', 'calendar', 'workflow'] as const;
export const TASK_CONTEXT_KINDS = ['fact', 'decision', 'constraint', 'reference'] as const;

export type TaskGoalState = (typeof TASK_GOAL_STATES)[number];
export type SubtaskState = (typeof SUBTASK_STATES)[number];
export type TaskOutputKind = (typeof TASK_OUTPUT_KINDS)[number];
export type TaskOutputThing = (typeof TASK_OUTPUT_THINGS)[number];
export type TaskContextKind = (typeof TASK_CONTEXT_KINDS)[number];

export const ENDED_SUBTASK_STATES: readonly SubtaskState[] = ['done', 'failed'];

export interface TaskGoal {
  id: string;
  conversation_id: string;
  title: string;
  state: TaskGoalState | null;
  position: number;
}

export interface Subtask {
  id: string;
  goal_id: string | null;
  /** The name of who works on it: the agent itself or a Specialist. */
  carrier_name: string;
  is_specialist: boolean;
  title: string;
  state: SubtaskState | null;
  position: number;
  model: string | null;
  thinking_level: string | null;
  work_kind: string | null;
  /** When it began to run. */
  started_at: string | null;
  /** How long it had been running when it last paused or ended. */
  worked_seconds: number;
  /** Only set while its Environment is being prepared. */
  readying_since: string | null;
}

export interface TaskOutput {
  id: string;
  goal_id: string | null;
  kind: TaskOutputKind | null;
  title: string;
  /** The text in Markdown. Only set for the kind "writing". */
  content: string | null;
  thing_type: TaskOutputThing | null;
  thing_id: string | null;
  /** The address of the item inside the program. */
  link: string | null;
  created_at: string | null;
}

export interface TaskContextItem {
  id: string;
  conversation_id: string;
  kind: TaskContextKind | null;
  content: string;
  position: number;
}

/**
 * The fields of a Task Conversation that tell whether its agent is working, and what it waits for. The agent works in
 * turns, called wakes.
 */
export interface TaskWake {
  /** When the next turn begins. */
  task_wake_at: string | null;
  /** Only set during a turn of the agent itself. */
  task_awake_since: string | null;
  task_paused_reason: string | null;
  task_wake_wait_reason: string | null;
  task_subtask_wait_reason: string | null;
  work_folder_id: string | null;
  environment_name: string | null;
  environment_kind: string | null;
}
