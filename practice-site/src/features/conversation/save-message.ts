/*
 * Stores a message row and keeps the conversation's summary of its last message in step.
 * `saveMessage` writes both, and `withAttachments` afterwards builds a row whose metadata also
 * lists the pictures and files.
 */
import { previewFromMessage } from '@velmora/core/conversation/message-preview';
import type { Metadata } from '@velmora/core/conversation/metadata';
import { senderKindOf } from '@velmora/core/conversation/sender-types';
import { randomUUID } from 'node:crypto';
import type { Site } from '../../kit/site';
import type { MessageBody } from './message-body';
import { metadataWith, type MessageRow } from './rows';

const PREVIEW_LENGTH = 100;

export interface NewMessage extends Partial<MessageBody> {
  id?: string;
  conversationId: string;
  parentId?: string | null;
  senderType: string;
  senderId: string | null;
  type?: string;
  metadata?: Metadata;
  /** Without it, the message is from now. */
  createdAt?: string;
}

/**
 * Writes a message, and updates what its conversation stores of the last one. The row holds no attachments yet:
 * `withAttachments` adds them.
 */
export function saveMessage(site: Site, message: NewMessage): MessageRow {
  const { conversationId, parentId = null, senderType, senderId, content = '', mentions = [] } = message;
  const time = message.createdAt ?? site.time();
  // Mentions are written over any `mentions` key in the given metadata, but only when there are
  // some.
  const row = site.tables.chat_messages.put({
    id: message.id ?? randomUUID(),
    conversation_id: conversationId,
    parent_id: parentId,
    sender_type: senderType,
    sender_id: senderId,
    type: message.type ?? 'text',
    content,
    metadata: JSON.stringify({ ...message.metadata, ...(mentions.length > 0 && { mentions }) }),
    created_at: time,
    updated_at: time,
  });

  // A reply leaves the conversation untouched, so its preview, last sender and times keep
  // describing the latest top-level message.
  if (!parentId) {
    // The attachments serve only the preview here, so a message without text can still be
    // summarised.
    const { pics = [], files = [] } = message;
    site.tables.chat_conversations.patch(conversationId, {
      updated_at: time,
      last_message_at: time,
      last_message_preview: previewFromMessage({ content, pics, files }, PREVIEW_LENGTH),
      last_message_sender_type: senderType,
      last_message_sender_id: senderId,
      ...(senderKindOf(row) === 'platform' && { last_customer_message_at: time }),
    });
  }
  return row;
}

/**
 * Returns the same row when there is nothing to attach, otherwise a changed copy; storing it is up
 * to the caller. With two pictures and no files, the metadata gets both keys, `files` being an
 * empty list.
 */
export function withAttachments(
  row: MessageRow,
  { pics = [], files = [] }: Partial<MessageBody>,
): MessageRow {
  return pics.length + files.length === 0 ? row : { ...row, metadata: metadataWith(row, { pics, files }) };
}
