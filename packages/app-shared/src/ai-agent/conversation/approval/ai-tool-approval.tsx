import type { ToolApproval, ToolApprovalAnswer } from '@velmora/core/ai-agent/approval/tool-approval';
import type { Message } from '@velmora/core/conversation/message';
import { lastAct } from '@velmora/core/web/press/at-press';
import { useAiToolApproval } from '@velmora/hooks/ai-agent/chat/approval/use-ai-tool-approval';
import { CHAT, startWritingIn } from '@velmora/hooks/shared/open-to-write';
import { ToolApprovalCard } from './tool-approval-card';

export interface AiToolApprovalProps {
  /** The reply that waits for the approval. */
  message: Message;
  approval: ToolApproval;
  canDecideInChatMode: boolean;
}

export function AiToolApproval({ message, approval, canDecideInChatMode }: AiToolApprovalProps) {
  const { decide, ...view } = useAiToolApproval(message, canDecideInChatMode);
  const answerAndWrite = (answer: ToolApprovalAnswer) => {
    decide(answer);
    // After a press of Enter the focus stays here, because a second Enter would send what is in the send box.
    if (!lastAct().isKey) startWritingIn(CHAT);
  };
  // The next question must not get the buttons of the last one, which may be under the pointer.
  const question = approval.requests.map(({ id }) => id).join();
  return <ToolApprovalCard key={question} {...view} approval={approval} onDecide={answerAndWrite} />;
}
