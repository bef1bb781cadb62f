/*
 * Turns a row of the local chat messages into the core `Message`, giving several missing columns a
 * neutral default and reading both attachment lists from one parse of the metadata.
 */
import type { Message } from '@velmora/core/conversation/message';
import { attachmentsOf } from '@velmora/core/conversation/message-attachments';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import type { ChatTables } from '../local-chat-store/chat-tables';

export type ChatMessageRow = Omit<ChatTables['chatMessages'], 'updatedAt' | 'deletedAt'>;

/** The message without its sender, reactions and thread summary, which come from other rows. */
export function mapChatMessageRow(row: ChatMessageRow): Message {
  const metadata = safeJsonParse(row.metadata);
  // `parentId` uses `||`, so that an empty string becomes null too, unlike the columns with `??`.
  return {
    id: row.id,
    conversation_id: row.conversationId ?? '',
    parent_id: row.parentId || null,
    sender_type: row.senderType,
    sender_id: row.senderId,
    type: row.type ?? 'text',
    content: row.content ?? '',
    metadata,
    pics: attachmentsOf(metadata, 'pics'),
    files: attachmentsOf(metadata, 'files'),
    created_at: row.createdAt ?? '',
    reactions: [],
    thread: null,
  };
}
