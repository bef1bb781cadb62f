/*
 * Connects one approval card to the chat store: it gathers the values that decide whether the
 * question can be answered, and sends the answer. The outcome comes back through
 * `toolApprovalMemory`, not through `decide`.
 */
import type { ToolApprovalAnswer } from '@velmora/core/ai-agent/approval/tool-approval';
import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Message } from '@velmora/core/conversation/message';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { isAnsweringOnScreen } from '../streams/ai-answer';
import { type AiToolApprovalView, aiToolApprovalViewOf, decideAiToolApproval } from './ai-tool-approval-view';
import { pausedRowIdOf } from './tool-approval-slice';

/** Selects each value separately, so that no card is drawn again for the words of a streaming reply. */
export function useAiToolApproval(
  message: Message,
  canDecideInChatMode: boolean,
): AiToolApprovalView & { decide(answer: ToolApprovalAnswer): void } {
  const { chat } = useAiChatStores();
  const activeConversation = useAiChat((state) => state.activeConversation);
  const sending = useAiChat((state) => state.sending);
  // Stays false in a task, where the view ignores it anyway, so the card is not drawn again when
  // the AI starts or stops.
  const aiProcessing = useAiChat(
    (state) => !isTaskConversation(state.activeConversation) && isAnsweringOnScreen(state),
  );
  const online = useAiChat((state) => state.online);
  // The same id is used when a decision is remembered, so a page copy of the reply finds the
  // memory of its row.
  const memory = useAiChat((state) => state.toolApprovalMemory[pausedRowIdOf(message)]);

  return {
    ...aiToolApprovalViewOf(
      { activeConversation, sending, aiProcessing, online },
      memory,
      canDecideInChatMode,
    ),
    decide: (answer) => void decideAiToolApproval(chat, message, answer),
  };
}
