import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { agentOf } from '@velmora/core/ai-agent/send-box/agent-pick';
import type { ConversationMode, SendMode, TaskModeControl } from '@velmora/core/ai-agent/send-box/task-mode';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { useAiChat } from '../ai-chat-context';
import { openEditDraft } from '../store/hand-over-slices';

export const TASK_MODE_REFUSAL = '這個 AI Agent 由工作流回覆，不能使用任務模式。';

export interface TaskModeToggle extends TaskModeControl {
  onChange(mode: ConversationMode): void;
  /** How the next message will be sent. */
  sendMode(): SendMode;
}

export interface TaskModeOptions {
  agents: readonly OfferedAgent[];
  offered: readonly OfferedAgent[];
  draftIsEmpty: boolean;
}

/** The 任務模式 switch. It is shown while the next message can still start a task. */
export function useTaskModeToggle({ agents, offered, draftIsEmpty }: TaskModeOptions): TaskModeToggle {
  const open = useAiChat((state) => state.activeConversation);
  const selectedAgent = useAiChat((state) => state.selectedAgent);
  const value = useAiChat((state) => state.conversationMode);
  const onChange = useAiChat((state) => state.setConversationMode);
  // An edited message replaces one in a chat, so it cannot start a task.
  const isEditing = useAiChat((state) => openEditDraft(state) !== null);
  // Hidden while the first message is being sent. Otherwise the switch would visibly turn off when the conversation
  // opens.
  const isStarting = useAiChat((state) => state.isDraft && state.sending) && !draftIsEmpty;

  const isTask = isTaskConversation(open);
  const agent = agentOf(open ? agents : offered, selectedAgent);
  const refusal = agent?.answeredByWorkflow ? TASK_MODE_REFUSAL : null;

  return {
    control: isTask || isEditing || isStarting ? 'none' : 'switch',
    value,
    refusal,
    onChange,
    sendMode() {
      if (isTask) return 'task';
      return isEditing || refusal ? 'chat' : value;
    },
  };
}
