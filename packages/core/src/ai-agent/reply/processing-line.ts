import type { Message } from '../../conversation/message';
import { replyShowsItsWork } from './reply-parts';

export const AI_REPLYING_LABEL = 'AI 正在回覆中，請稍候...';

/** The line under the messages while a reply runs. It is hidden if the screen already shows this in another way. */
export function aiProcessingLineOf(shown: {
  workStatusShown: boolean;
  aiProcessing: boolean;
  messages: readonly Pick<Message, 'replyParts'>[];
}): string | null {
  if (shown.workStatusShown || !shown.aiProcessing) return null;
  const streaming = shown.messages.findLast((message) => message.replyParts);
  return replyShowsItsWork(streaming?.replyParts) ? null : AI_REPLYING_LABEL;
}
