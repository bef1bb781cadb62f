// The rows in which the agent writes down its work on a Task Conversation. A state or a kind that this
// build does not know is read as null, and draws nothing.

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
  /** Who carries it out: the agent itself or a Specialist. */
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
  /** How long it had run when it paused or ended. */
  worked_seconds: number;
  /** Only set while its environment is being readied. */
  readying_since: string | null;
}

export interface TaskOutput {
  id: string;
  goal_id: string | null;
  kind: TaskOutputKind | null;
  title: string;
  /** The Markdown of a writing. */
  content: string | null;
  thing_type: TaskOutputThing | null;
  thing_id: string | null;
  /** The thing's address inside the program. */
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

/** The columns of a Task Conversation that say whether its agent works, and what it waits for. */
export interface TaskWake {
  /** When the next wake is due. */
  task_wake_at: string | null;
  /** Only set while the agent itself is awake. */
  task_awake_since: string | null;
  task_paused_reason: string | null;
  task_wake_wait_reason: string | null;
  task_subtask_wait_reason: string | null;
  work_folder_id: string | null;
  environment_name: string | null;
  environment_kind: string | null;
}
