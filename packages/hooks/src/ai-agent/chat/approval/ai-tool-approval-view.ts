import type { ToolApprovalAnswer } from '@velmora/core/ai-agent/approval/tool-approval';
import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Message } from '@velmora/core/conversation/message';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { AiChatState, AiChatStore } from '../store/ai-chat-state';
import type { ToolApprovalMemory } from './tool-approval-slice';

/** The data of the approval card of a paused reply. */
export interface AiToolApprovalView extends ToolApprovalMemory {
  canDecide: boolean;
  busy: boolean;
  /** Why no answer can be sent now. Null if one can. */
  blockedBy: string | null;
}

export function aiToolApprovalViewOf(
  state: Pick<AiChatState, 'activeConversation' | 'sending' | 'aiProcessing' | 'online'>,
  memory: ToolApprovalMemory | undefined,
  canDecideInChatMode: boolean,
): AiToolApprovalView {
  // In a task, a question can still be answered while the AI works on, and after newer messages.
  const isTask = isTaskConversation(state.activeConversation);
  return {
    canDecide: isTask || canDecideInChatMode,
    busy: state.sending || (state.aiProcessing && !isTask),
    blockedBy: readOnlyReasonOf(state.online),
    decision: memory?.decision ?? null,
    refusal: memory?.refusal ?? null,
  };
}

export async function decideAiToolApproval(
  chat: AiChatStore,
  message: Message,
  answer: ToolApprovalAnswer,
): Promise<void> {
  const { activeConversation: open, decideTaskToolApproval, decideToolApproval } = chat.getState();
  if (!open) return;
  if (isTaskConversation(open)) await decideTaskToolApproval(open.id, message, answer);
  else await decideToolApproval(open.id, message, answer.decision);
}
