/** How the next message goes. On "auto" the site decides whether it starts a task. */
export type SendMode = 'chat' | 'auto' | 'task';

/** The 任務模式 switch: "task" while it is on. */
export type ConversationMode = 'auto' | 'task';

export const MODE_ON_ENTRY: ConversationMode = 'auto';

export const TASK_MODE_TOGGLE_LABEL = '任務模式';

export interface TaskModeControl {
  /** "none" while no switch is drawn, as in an open Task Conversation. */
  control: 'switch' | 'none';
  value: ConversationMode;
  /** Says why the picked Agent takes no Task Mode. */
  refusal: string | null;
}

/** Whether the next message surely goes in Task Mode. Where there is no switch, everything is a task. */
export function isInTaskMode(taskMode: TaskModeControl | null): boolean {
  if (!taskMode || taskMode.control === 'none') return true;
  return !taskMode.refusal && taskMode.value === 'task';
}
