/*
 * Turns stored rows into the conversation and message shapes that responses carry.
 * `conversationRecord` draws on the other functions here: it loads the messages with `messagesOf`,
 * counts the unread ones for one person, and converts the latest message and the participants.
 * Columns that may be missing get a fallback, so clients receive null, an empty string or false
 * instead of a gap. Nothing here writes to the tables.
 */
import type { Conversation, Participant } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { attachmentsOf } from '@velmora/core/conversation/message-attachments';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import { EXTERNAL_PLATFORMS, senderKindOf } from '@velmora/core/conversation/sender-types';
import { knownValueOf } from '@velmora/core/value/known-value-of';
import type { SiteTables } from '../../kit/feature';
import { ownParticipant, participantsOf } from './participants';
import type { ConversationRow, MessageRow, ParticipantRow } from './rows';

/** The conversation as a response holds it, with the star, archive mark and unread count of one person. */
export function conversationRecord(
  tables: SiteTables,
  conversationId: string,
  personId: string,
): Conversation {
  // The caller must have made sure that the conversation exists; the lookup is not checked here.
  const row = tables.chat_conversations.get(conversationId)!;
  // For someone who is not a participant this is undefined, which gives no star, no archive mark
  // and an unread count of 0.
  const own = ownParticipant(tables, personId, row.id);
  // Replies are left out, so they neither raise the unread count nor appear as the latest message.
  const messages = messagesOf(tables, row.id).filter((message) => !message.parent_id);
  return {
    id: row.id,
    type: row.type === 'external' ? 'external' : 'internal',
    custom_agent_id: null,
    title: row.title ?? null,
    creator_id: row.creator_id ?? '',
    external_platform: knownValueOf(row.external_platform, EXTERNAL_PLATFORMS),
    external_channel_id: row.external_channel_id ?? null,
    project_id: row.project_id ?? null,
    is_group: Boolean(row.is_group),
    metadata: safeJsonParse(row.metadata),
    created_at: row.created_at ?? '',
    updated_at: row.updated_at ?? '',
    is_starred: Boolean(own?.is_starred),
    is_archived: Boolean(own?.is_archived),
    unread_count: messages.filter((message) => own && isUnread(message, row, own)).length,
    last_message_at: row.last_message_at ?? null,
    last_message_preview: row.last_message_preview ?? null,
    last_customer_message_at: row.last_customer_message_at ?? null,
    last_message_sender_type: row.last_message_sender_type ?? null,
    last_message_sender_id: row.last_message_sender_id ?? null,
    latest_message: messages.slice(-1).map((message) => messageRecord(tables, message)),
    participants: participantsOf(tables, row.id).map(participantRecord),
  };
}

/** Reactions and thread summaries reach the clients by the sync alone. */
export function messageRecord(tables: SiteTables, row: MessageRow): Message {
  const { sender_type = null, sender_id = null } = row;
  const metadata = safeJsonParse(row.metadata);
  // The sender's name and picture come from the participant row. When no row matches, the record
  // simply has no `sender` key, while `sender_type` and `sender_id` remain.
  const sender = tables.chat_conversation_participants.find({
    conversation_id: row.conversation_id,
    participant_type: sender_type,
    participant_id: sender_id,
  });
  return {
    id: row.id,
    conversation_id: row.conversation_id ?? '',
    parent_id: row.parent_id ?? null,
    sender_type,
    sender_id,
    type: row.type ?? 'text',
    content: row.content ?? '',
    metadata,
    pics: attachmentsOf(metadata, 'pics'),
    files: attachmentsOf(metadata, 'files'),
    created_at: row.created_at ?? '',
    reactions: [],
    ...(sender && sender_type && { sender: { ...participantRecord(sender).participant, type: sender_type } }),
  };
}

/** The messages and replies that are not deleted, oldest first. */
export function messagesOf(tables: SiteTables, conversationId: string): MessageRow[] {
  // Callers depend on this order: the conversation record takes the last item as the latest
  // message, and the search keeps the end of the list.
  return tables.chat_messages
    .where({ conversation_id: conversationId })
    .filter((message) => !message.deleted_at)
    .sort((one, other) => Date.parse(one.created_at ?? '') - Date.parse(other.created_at ?? ''));
}

/**
 * The outer `id` is that of the participant row, while `participant_id` and the inner `id` name
 * the person or workflow. Any role other than admin is reported as member.
 */
function participantRecord(row: ParticipantRow): Participant {
  const id = row.participant_id ?? '';
  return {
    id: row.id,
    conversation_id: row.conversation_id ?? '',
    participant_type: row.participant_type ?? '',
    participant_id: id,
    role: row.role === 'admin' ? 'admin' : 'member',
    last_read_at: row.last_read_at ?? null,
    participant: { id, name: row.participant_name ?? '', avatarUrl: row.participant_avatar_url ?? null },
  };
}

function isUnread(message: MessageRow, conversation: ConversationRow, own: ParticipantRow): boolean {
  // The times are compared as text, so both must be in the same format. A message created at
  // exactly the read time counts as read. Without a read time, every message that has a creation
  // time passes this test.
  if ((message.created_at ?? '') <= (own.last_read_at ?? '')) return false;
  const kind = senderKindOf(message);
  // In an external conversation only messages from the platform side count, so what members or
  // workflows send there never shows as unread.
  if (conversation.type === 'external') return kind === 'platform';
  // The kind is tested along with the id, so only the person's own messages are skipped; a
  // workflow's message still counts.
  return kind !== 'member' || message.sender_id !== own.participant_id;
}
