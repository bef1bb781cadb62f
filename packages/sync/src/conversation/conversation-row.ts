/*
 * Builds the core `Conversation` from a chat's row and the person's own marks. The latest message
 * and the people come from other queries and are passed in separately, so a caller that needs
 * neither can leave them out. Besides converting, it hands the result to `learnWorkflowTypes`.
 */
import type { Conversation, Participant } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import { EXTERNAL_PLATFORMS, learnWorkflowTypes } from '@velmora/core/conversation/sender-types';
import { knownValueOf } from '@velmora/core/value/known-value-of';
import type { ChatTables } from '../local-chat-store/chat-tables';

type ParticipantRow = ChatTables['chatConversationParticipants'];

/** A chat's row together with the star and other marks from the person's own participant row. */
export type ConversationRow = ChatTables['chatConversations'] &
  Pick<ParticipantRow, 'isStarred' | 'isArchived'> & { unreadCount?: number };

/**
 * A `Map.get` without a match passes undefined here, which the defaults turn into null and an
 * empty list.
 */
export function mapRowToConversation(
  row: ConversationRow,
  latestMessage: Message | null = null,
  participants: Participant[] = [],
): Conversation {
  // A null `isGroup` leaves `is_group` out altogether, so unknown stays distinct from false. A
  // type other than `external` becomes `internal`.
  const conversation: Conversation = {
    id: row.id,
    type: row.type === 'external' ? 'external' : 'internal',
    custom_agent_id: null,
    title: row.title,
    creator_id: row.creatorId ?? '',
    external_platform: knownValueOf(row.externalPlatform, EXTERNAL_PLATFORMS),
    external_channel_id: row.externalChannelId,
    project_id: row.projectId,
    ...(row.isGroup !== null && { is_group: Boolean(row.isGroup) }),
    metadata: safeJsonParse(row.metadata),
    created_at: row.createdAt ?? '',
    updated_at: row.updatedAt ?? '',
    is_starred: Boolean(row.isStarred),
    is_archived: Boolean(row.isArchived),
    last_message_at: row.lastMessageAt,
    last_message_preview: row.lastMessagePreview,
    last_customer_message_at: row.lastCustomerMessageAt,
    last_message_sender_type: row.lastMessageSenderType,
    last_message_sender_id: row.lastMessageSenderId,
    unread_count: row.unreadCount ?? 0,
    latest_message: latestMessage ? [latestMessage] : [],
    participants,
  };
  learnWorkflowTypes(conversation);
  return conversation;
}
