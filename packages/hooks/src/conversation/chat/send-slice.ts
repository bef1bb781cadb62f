/*
 * Sends a message to a conversation and keeps the chat marked as sending meanwhile. The message is
 * first made into a record with a client id, and that record, the uploaded assets and the request
 * are then handed to the shared send routine, whose outcome is returned. The slice has no state of
 * its own and works on that of the chat store it is part of.
 */
import type { MessageMention } from '@velmora/core/conversation/message';
import { sendConversationMessage } from '@velmora/core/conversation/requests/message-requests';
import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import type { StateCreator } from 'zustand/vanilla';
import type { ChatParts } from '../../chat/chat-parts';
import type { OverlaySlice } from '../../chat/overlay-slice';
import { personMessage } from '../../chat/person-message';
import type { OpenConversationSlice } from './open-conversation-slice';
import { sendShownMessage } from './send-shown-message';

export interface ConversationSend extends Pick<ChatSend, 'content' | 'assets' | 'clientId'> {
  mentions?: readonly MessageMention[];
  /** The default is the open conversation. */
  conversationId?: string;
}

export interface SendSlice {
  /** Resolves when the site has responded. The row may sync later. */
  sendMessage(send: ConversationSend): Promise<SendOutcome>;
}

export function createSendSlice(
  parts: ChatParts,
): StateCreator<SendSlice & OpenConversationSlice & OverlaySlice, [], [], SendSlice> {
  return (_set, get) => ({
    async sendMessage({ content, mentions = [], assets = [], clientId, ...to }) {
      const chat = get();
      const conversationId = to.conversationId ?? chat.activeConversation?.id;
      // Nothing has begun at this point, so there is no send to end.
      if (!conversationId) return { ok: false };

      const endSend = chat.beginSend(conversationId);
      const sent = personMessage(parts, chat, { conversationId, content, mentions, assets, clientId });
      // The id comes from the record and not from the argument, which is undefined for a first
      // attempt. So the request names the same id as the shown message.
      const fields = { content, clientId: sent.clientId, mentions };
      try {
        // The `await` is needed: with a plain `return` of the promise, `finally` would end the
        // send while the request is still running.
        return await sendShownMessage({
          http: parts.http,
          chat,
          sent,
          isAgain: clientId !== undefined,
          assets,
          post: (assetIds, look) =>
            sendConversationMessage(parts.http, conversationId, { ...fields, assetIds }, look),
          errorText: 'Error sending message:',
        });
      } finally {
        endSend();
      }
    },
  });
}
