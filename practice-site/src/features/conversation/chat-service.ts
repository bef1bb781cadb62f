import { senderKindOf } from '@velmora/core/conversation/sender-types';
import type { Site } from '../../kit/site';
import { flushLineQueue, outgoingMetadata, writeDelivery } from './customer-delivery';
import type { MessageBody } from './message-body';
import type { MessageRow } from './rows';
import { saveMessage, withAttachments, type NewMessage } from './save-message';

declare module '../../kit/feature' {
  interface SiteServices {
    chat: ChatService;
  }
}

/** How messages come into the people's chats: for the routes, for other features, and for tests. */
export interface ChatService {
  /** Saves the row now and its attachments a moment later, as the real site does. Returns the final row. */
  post(message: NewMessage): MessageRow;
  /** Adds a message that the customer of a customer chat wrote on their platform. */
  customerWrites(conversationId: string, body: Partial<MessageBody>): MessageRow;
  /**
   * Calls `write` a moment after a message was saved, which is when the real site writes its attachments, and when
   * Facebook and Instagram respond to a reply.
   */
  whenAttachmentsAreDue(write: () => void): void;
  /** Keeps attachments from being written, until the returned function is called. */
  holdAttachments(): () => void;
  /** Sends a LINE chat's queued replies without waiting for the countdown. */
  flushLineQueue(conversationId: string): void;
}

export function createChatService(site: Site): ChatService {
  const { tables, settings } = site;
  let attachmentsHeld = Promise.resolve();

  const attachLater = (id: string, message: NewMessage) =>
    chat.whenAttachmentsAreDue(() => {
      const row = tables.chat_messages.get(id);
      if (row) tables.chat_messages.put({ ...withAttachments(row, message), updated_at: site.time() });
    });

  const chat: ChatService = {
    post(message) {
      const conversation = tables.chat_conversations.get(message.conversationId);
      // A thread in a customer chat is the staff's own, and does not go to the customer.
      const goesToCustomer =
        conversation?.type === 'external' &&
        !message.parentId &&
        senderKindOf({ sender_type: message.senderType }) === 'member';
      const metadata = { ...message.metadata, ...(goesToCustomer && outgoingMetadata(site, conversation)) };
      const bare = saveMessage(site, { ...message, metadata });
      const whole = withAttachments(bare, message);
      if (whole !== bare) attachLater(bare.id, message);
      if (goesToCustomer && conversation.external_platform !== 'line')
        chat.whenAttachmentsAreDue(() => writeDelivery(site, conversation, bare.id));
      return whole;
    },

    customerWrites(conversationId, body) {
      const platform = tables.chat_conversations.get(conversationId)?.external_platform;
      if (!platform) throw new Error(`${conversationId} is no customer chat.`);
      const type = body.pics?.length ? 'image' : body.files?.length ? 'file' : 'text';
      return chat.post({
        ...body,
        conversationId,
        type,
        senderType: platform,
        senderId: `customer-${conversationId}`,
      });
    },

    whenAttachmentsAreDue(write) {
      // After this wait, the clients have received the row without its attachments, even if the sync is slow.
      site.after(settings.syncLagMs + 1, async () => {
        await site.pause(400);
        await attachmentsHeld;
        write();
      });
    },

    holdAttachments() {
      let release = () => {};
      attachmentsHeld = new Promise((resolve) => (release = resolve));
      return release;
    },

    flushLineQueue: (conversationId) => flushLineQueue(site, conversationId),
  };
  return chat;
}
