import type { Message } from '@velmora/core/conversation/message';
import type { FindSent } from '@velmora/core/conversation/requests/message-requests';
import type { SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { OverlayHost, OverlaySlice } from '../../chat/overlay-slice';
import type { personMessage } from '../../chat/person-message';
import { outcomeOfFailedPost, unsentReasonOf } from '../../chat/failed-post';
import type { SendOrder } from '../../chat/send-order';
import { createSentLook, rememberSent } from '../../chat/sent-messages';
import { watchDelivery } from './watch-delivery';

export interface ShownSend {
  chat: OverlaySlice & OverlayHost & { sendOrder: SendOrder };
  /** Shown until its row has synced. */
  sent: ReturnType<typeof personMessage>;
  /** Whether the message was sent before. */
  isAgain: boolean;
  /** `findSent` looks for the message among the synced rows. */
  post(findSent: FindSent): Promise<Message>;
  errorText: string;
}

/** Resolves when the site has responded. The row may sync later. */
export async function sendShownMessage({
  chat,
  sent,
  isAgain,
  post,
  errorText,
}: ShownSend): Promise<SendOutcome> {
  const { message, clientId } = sent;
  const { sendOrder } = chat;
  chat.pushOverlay(message);
  try {
    const { id } = await sendOrder.send(message.parent_id ?? message.conversation_id, {
      clientId,
      isAgain,
      send: () => post(createSentLook(chat.localChatStore(), 'chat_messages', clientId)),
      onHeld: (isHeld) => chat.patchOverlay(message.id, { isHeld }),
    });
    rememberSent(clientId, message, id);
    if (id !== clientId) chat.patchOverlay(message.id, { realId: id });
    const needsAttachments = message.pics.length + message.files.length > 0;
    void chat.scheduleOverlayCleanup([message.id], [{ id, needsAttachments }], 'chat_messages');
    return { ok: true, whenUndelivered: (listener) => watchDelivery(chat.localChatStore(), id, listener) };
  } catch (error) {
    console.error(errorText, error);
    const reader = chat.localChatStore();
    const outcome = await outcomeOfFailedPost(reader, 'chat_messages', clientId, unsentReasonOf(error));
    chat.releaseOverlay(message.id);
    if (outcome.ok) sendOrder.settle(clientId);
    if (outcome.ok || !mayHaveBeenDone(error)) return outcome;
    const onTurnedUp = (listener: () => void) => {
      const endSearch = outcome.onTurnedUp?.(listener);
      return () => {
        endSearch?.();
        sendOrder.settle(clientId);
      };
    };
    return { ...outcome, clientId, onTurnedUp };
  }
}
