import type { Message } from '@velmora/core/conversation/message';
import { type SentAsset, uploadedIdsOf } from '@velmora/core/conversation/message-attachments';
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import type { FindSent } from '@velmora/core/conversation/requests/message-requests';
import type { SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { ANSWER_WITHIN_MS } from '@velmora/core/http/send-write';
import { mayHaveBeenDone, OfflineError, responseWasLost } from '@velmora/core/http/request-failures';
import { siteNow } from '@velmora/core/time/site-time';
import type { OverlayHost, OverlaySlice } from '../../chat/overlay-slice';
import type { personMessage } from '../../chat/person-message';
import { outcomeOfFailedPost, unsentReasonOf } from '../../chat/failed-post';
import type { SendOrder } from '../../chat/send-order';
import { createSentLook, rememberSent } from '../../chat/sent-messages';
import { watchDelivery } from './watch-delivery';

export interface ShownSend {
  http: HttpClient;
  chat: OverlaySlice & OverlayHost & { sendOrder: SendOrder };
  /** Shown until its row has synced. */
  sent: ReturnType<typeof personMessage>;
  /** Whether the message was sent before. */
  isAgain: boolean;
  assets: readonly SentAsset[];
  /** `findSent` looks for the message among the synced rows. */
  post(assetIds: string[], findSent: FindSent): Promise<Message>;
  errorText: string;
}

/** Resolves when the site has responded. The row may sync later. */
export async function sendShownMessage({
  http,
  chat,
  sent,
  isAgain,
  assets,
  post,
  errorText,
}: ShownSend): Promise<SendOutcome> {
  const { message, clientId } = sent;
  const { sendOrder } = chat;
  let triedAt = message.created_at;
  chat.pushOverlay(message);
  try {
    const { id } = await sendOrder.send(message.parent_id ?? message.conversation_id, {
      clientId,
      isAgain,
      async send(hold) {
        if (http.line?.isOnline() === false) throw new OfflineError();
        // Like its row, it gets its time when it goes out.
        triedAt = siteNow().toISOString();
        chat.patchOverlay(message.id, { created_at: triedAt });
        const assetIds = await uploadedIdsOf(assets, hold).catch(async (error: unknown) => {
          // If only the connection was lost, the message waits for it and is then uploaded again.
          await expectSite(http, message.conversation_id);
          throw error;
        });
        const reader = chat.localChatStore();
        if (reader?.powerSync()?.currentStatus.connected === false)
          await expectSite(http, message.conversation_id);
        return post(assetIds, createSentLook(reader, 'chat_messages', clientId));
      },
      onHeld: (isHeld) => chat.patchOverlay(message.id, { isHeld }),
    });
    rememberSent(clientId, message, id);
    if (id !== clientId) chat.patchOverlay(message.id, { realId: id });
    const needsAttachments = message.pics.length + message.files.length > 0;
    void chat.scheduleOverlayCleanup([message.id], [{ id, needsAttachments }], 'chat_messages');
    return { ok: true, whenUndelivered: (listener) => watchDelivery(chat.localChatStore(), id, listener) };
  } catch (error) {
    logError(errorText, error);
    const reader = chat.localChatStore();
    const outcome = await outcomeOfFailedPost(reader, 'chat_messages', clientId, unsentReasonOf(error));
    if (outcome.ok) {
      chat.releaseOverlay(message.id);
      sendOrder.settle(clientId);
    }
    // Its picture is shown on, because the list now shows the message as unsent.
    else chat.removeOverlay(message.id);
    if (outcome.ok) return outcome;
    if (!mayHaveBeenDone(error)) return { ...outcome, triedAt };
    const onTurnedUp = (listener: () => void) => {
      const endSearch = outcome.onTurnedUp?.(listener);
      return () => {
        endSearch?.();
        sendOrder.settle(clientId);
      };
    };
    return { ...outcome, triedAt, clientId, onTurnedUp };
  }
}

/**
 * If a message were sent into a gap of the connection, nobody would know whether it has arrived. A read can be lost without
 * harm, so it finds out whether the site can be reached.
 */
async function expectSite(http: HttpClient, conversationId: string): Promise<void> {
  try {
    // A read may usually take longer, but here a message waits for it.
    const signal = AbortSignal.timeout(ANSWER_WITHIN_MS);
    await call(http, conversationEndpoints.read, { params: { conversationId }, signal });
  } catch (error) {
    if (responseWasLost(error)) throw new OfflineError();
    // The site has responded, and will say the same about the message.
  }
}
