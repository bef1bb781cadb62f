import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { isOfLastTurn } from '@velmora/core/ai-agent/conversation/message-extras-rules';
import type { SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import type { AiChatStores } from '../ai-chat-context';
import { aiAnswerIn } from '../streams/ai-answer';
import { type AiSend, sendFromSendBox } from './send-from-send-box';
import type { StreamedSend } from './send-slice';

const TOO_EARLY: SendOutcome = {
  ok: false,
  reason: 'AI 還在回覆另一個視窗的訊息，所以還沒送出。',
  isTooEarly: true,
};

/**
 * Sends the content of the send box, unless another window has asked the AI in this conversation and still gets its
 * answer.
 */
export async function sendIfFirst(
  { parts, chat }: Pick<AiChatStores, 'parts' | 'chat'>,
  send: AiSend,
  callbacks?: Pick<StreamedSend, 'onSaved'>,
): Promise<SendOutcome> {
  const state = chat.getState();
  const open = state.activeConversation;
  // These never wait for an answer: an edit replaces the turn together with its answer, and a task takes messages at
  // any time.
  const isEdit = send.replacesMessageId && isOfLastTurn(send.messages, send.replacesMessageId);
  if (!open || isTaskConversation(open) || isEdit) return sendFromSendBox(chat, send, callbacks, state);

  const { promise: ended, resolve: end } = Promise.withResolvers<void>();
  try {
    const isFirst = await state.whileSending(open.id, () =>
      aiAnswerIn(parts.http, open.id).beginIfFirst(ended),
    );
    return isFirst ? await sendFromSendBox(chat, send, callbacks, state) : TOO_EARLY;
  } finally {
    end();
  }
}
