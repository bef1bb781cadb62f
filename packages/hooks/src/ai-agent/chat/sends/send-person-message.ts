import type { Refused, RequestOutcome } from '@velmora/core/http/request-outcome';
import type { TaskMessage } from '@velmora/core/ai-agent/requests/task-requests';
import type { Message } from '@velmora/core/conversation/message';
import { assetIdsOf } from '@velmora/core/conversation/message-attachments';
import { personMessage } from '../../../chat/person-message';
import { createSentLook, rememberSent } from '../../../chat/sent-messages';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiChatStore } from '../store/ai-chat-state';
import { timeZoneOf, type WrittenMessage } from './send-fields';

export interface TaskMessageInput extends WrittenMessage {
  conversationId: string;
}

/** Why a message was not sent, as a sentence for the person. */
export interface NotPosted {
  ok: false;
  notPosted: string;
}

export interface FailedPost extends Refused {
  /** The id that the message's row would have. */
  messageId: string;
}

export type SaveOutcome<Value> = { ok: true; value: Value } | FailedPost | NotPosted;

/**
 * Shows the person's message while it is saved by a request without a streamed reply, until its row has synced. `saved`
 * returns that row from the response.
 */
export function sendPersonMessage<Value>(
  parts: AiChatParts,
  chat: AiChatStore,
  input: TaskMessageInput,
  request: (message: TaskMessage) => Promise<RequestOutcome<Value> | NotPosted>,
  saved: (value: Value, overlayId: string) => Message,
): Promise<SaveOutcome<Value>> {
  const state = chat.getState();
  const { conversationId, content, assets = [] } = input;
  return state.whileSending(conversationId, async () => {
    const { message, clientId } = personMessage(parts, state, input);
    state.dropUnsavedMessages(conversationId);
    state.pushOverlay(message);

    const outcome = await request({
      content,
      clientId,
      assetIds: assetIdsOf(assets),
      timeZone: timeZoneOf(parts),
      findSent: createSentLook(state.localChatStore(), 'ai_messages', clientId),
    });
    if (!outcome.ok) {
      state.removeOverlay(message.id);
      return 'notPosted' in outcome ? outcome : { ...outcome, messageId: clientId };
    }

    const { id } = saved(outcome.value, message.id);
    rememberSent(clientId, message, id);
    if (id !== clientId) state.patchOverlay(message.id, { realId: id });
    void state.scheduleOverlayCleanup(
      [message.id],
      [{ id, needsAttachments: assets.length > 0 }],
      'ai_messages',
    );
    return outcome;
  });
}
