/*
 * Shows a message as an overlay, sends it and reports how that ended. After a success the overlay
 * stays until the cleanup for the synced row; after a failure it is released or removed, depending
 * on what `outcomeOfFailedPost` finds.
 */
import type { Message } from '@velmora/core/conversation/message';
import { assetIdsOf, type SentAsset } from '@velmora/core/conversation/message-attachments';
import type { FindSent } from '@velmora/core/conversation/requests/message-requests';
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import type { SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { waitForSite } from '@velmora/core/http/check-site';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { OverlayHost, OverlaySlice } from '../../chat/overlay-slice';
import type { personMessage } from '../../chat/person-message';
import { outcomeOfFailedPost, unsentReasonOf } from '../../chat/failed-post';
import { createSentLook, rememberSent } from '../../chat/sent-messages';
import { watchDelivery } from './watch-delivery';

export interface ShownSend {
  http: HttpClient;
  chat: OverlaySlice & OverlayHost;
  /** Shown until its row has synced. */
  sent: ReturnType<typeof personMessage>;
  /** Whether the message was sent before. It may have arrived meanwhile. */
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
  sent: { message, clientId },
  isAgain,
  assets,
  post,
  errorText,
}: ShownSend): Promise<SendOutcome> {
  chat.pushOverlay(message);
  try {
    const params = { conversationId: message.conversation_id };
    // Comes before the post, so a rejection here means that this attempt has posted nothing. It
    // still ends in the catch block below, like a failed post.
    await waitForSite(http, (options) => call(http, conversationEndpoints.read, { params, ...options }));
    const findSent = createSentLook(chat.localChatStore(), 'chat_messages', clientId);
    // Only a repeated message is looked up first, so that one which has arrived is not posted
    // twice. A failed lookup counts as not found, and the message is posted.
    const { id } =
      (isAgain && (await findSent().catch(() => null))) || (await post(assetIdsOf(assets), findSent));
    rememberSent(clientId, message, id);
    // If the response has another id than `clientId`, the overlay is told the real one.
    if (id !== clientId) chat.patchOverlay(message.id, { realId: id });
    const needsAttachments = message.pics.length + message.files.length > 0;
    // Not awaited, because the row may sync much later. With one picture and no files,
    // `needsAttachments` is true.
    void chat.scheduleOverlayCleanup([message.id], [{ id, needsAttachments }], 'chat_messages');
    return { ok: true, whenUndelivered: (listener) => watchDelivery(chat.localChatStore(), id, listener) };
  } catch (error) {
    logError(errorText, error);
    const reader = chat.localChatStore();
    const outcome = await outcomeOfFailedPost(reader, 'chat_messages', clientId, unsentReasonOf(error));
    if (outcome.ok) {
      chat.releaseOverlay(message.id);
      return outcome;
    }
    chat.removeOverlay(message.id);
    // `clientId` is added only if the request may have been carried out, so that a repeat can look
    // for the same message.
    return mayHaveBeenDone(error) ? { ...outcome, clientId } : outcome;
  }
}
