/** How the next message is sent. On "auto", the site decides whether it starts a task. */
export type SendMode = 'chat' | 'auto' | 'task';

/** The position of the switch 任務模式: "task" while it is on. */
export type ConversationMode = 'auto' | 'task';

export const MODE_ON_ENTRY: ConversationMode = 'auto';

export const TASK_MODE_TOGGLE_LABEL = '任務模式';

export interface TaskModeControl {
  /** "none" if there is no switch, as in an open Task Conversation. */
  control: 'switch' | 'none';
  value: ConversationMode;
  /** Why the picked Agent cannot work in Task Mode. Null if it can. */
  refusal: string | null;
}

/** Whether the next message will certainly be sent in Task Mode. Without a switch, every message is a task. */
export function isInTaskMode(taskMode: TaskModeControl | null): boolean {
  if (!taskMode || taskMode.control === 'none') return true;
  return !taskMode.refusal && taskMode.value === 'task';
}
