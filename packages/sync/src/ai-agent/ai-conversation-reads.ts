/*
 * Reads AI Conversations from the tables on the device and turns their rows into the
 * `Conversation` shape. The list read works in two steps: one query finds the conversations with
 * the id of each one's latest message, and a second fetches those messages together. The other
 * reads start from a conversation, its source or one of its messages. They all end in the same row
 * mapper, which treats the latest message as optional.
 */
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import type { ChatTables } from '../local-chat-store/chat-tables';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { rawSql } from '../local-chat-store/raw-sql';
import { isAmong } from '../local-chat-store/sql-conditions';
import { mapAiMessageRow } from './ai-message-reads';

/** Every AI Conversation of the person, Coding Conversations included, most recently updated first. */
export async function readAiConversations(
  queries: ChatQueryBuilder,
  creatorId: string,
): Promise<Conversation[]> {
  const rows = await queries
    .selectFrom('aiConversations')
    .selectAll()
    .select(latestMessageId.as('latestMessageId'))
    .where('creatorId', '=', creatorId)
    .where('deletedAt', 'is', null)
    .orderBy('updatedAt', 'desc')
    .execute();
  // One query for all the latest messages, instead of one for each conversation. A conversation
  // without messages has a null id, which `|| []` drops from the list.
  const latest = await readAiMessagesById(
    queries,
    rows.flatMap((row) => row.latestMessageId || []),
  );
  // A null or unknown id finds nothing in the map, and the resulting undefined becomes null
  // through the mapper's default parameter.
  return rows.map((row) => mapAiConversationRow(row, latest.get(row.latestMessageId)));
}

/** Does not read the latest message. Returns null for a deleted conversation. */
export async function readAiConversationById(
  queries: ChatQueryBuilder,
  id: string,
): Promise<Conversation | null> {
  const row = await queries
    .selectFrom('aiConversations')
    .selectAll()
    .where('id', '=', id)
    .where('deletedAt', 'is', null)
    .executeTakeFirst();
  return row ? mapAiConversationRow(row) : null;
}

/** Returns the conversations that continue another one, without their latest message. */
export async function readContinuedConversations(
  queries: ChatQueryBuilder,
  sourceId: string,
): Promise<Conversation[]> {
  const rows = await queries
    .selectFrom('aiConversations')
    .selectAll()
    .where('sourceConversationId', '=', sourceId)
    .execute();
  // The arrow function matters: `map` would otherwise pass the array index as `latestMessage`.
  return rows.map((row) => mapAiConversationRow(row));
}

/** Returns the conversation to which a message belongs. Null until both rows are on the device. */
export async function readConversationOfAiMessage(
  queries: ChatQueryBuilder,
  messageId: string,
): Promise<Conversation | null> {
  // Goes from the message to its conversation in two reads, so a conversation that is deleted or
  // not yet stored also gives null.
  const message = (await readAiMessagesById(queries, [messageId])).get(messageId);
  return message ? readAiConversationById(queries, message.conversation_id) : null;
}

/**
 * The creator is the only participant, so the star, the archive mark and the unread count are on the conversation's
 * own row.
 */
export function mapAiConversationRow(
  row: ChatTables['aiConversations'],
  latestMessage: Message | null = null,
): Conversation {
  // Columns may be null, so each field that must have a value gets a fallback here. An unknown
  // visibility becomes 'private' and an unknown mode becomes 'chat'. `latest_message` is a list of
  // one message or none.
  return {
    id: row.id,
    type: 'ai',
    custom_agent_id: row.customAgentId,
    title: row.title,
    creator_id: row.creatorId ?? '',
    external_platform: null,
    external_channel_id: null,
    visibility: row.visibility === 'public' ? 'public' : 'private',
    metadata: safeJsonParse(row.metadata),
    created_at: row.createdAt ?? '',
    updated_at: row.updatedAt ?? '',
    is_starred: Boolean(row.isStarred),
    is_archived: Boolean(row.isArchived),
    last_message_at: row.lastMessageAt,
    last_message_preview: row.lastMessagePreview,
    unread_count: row.unreadCount ?? 0,
    latest_message: latestMessage ? [latestMessage] : [],
    participants: [],
    mode: row.mode === 'task' ? 'task' : 'chat',
    model: row.model,
    thinking_level: row.thinkingLevel,
    task_wake_at: row.taskWakeAt,
    task_awake_since: row.taskAwakeSince,
    task_paused_reason: row.taskPausedReason,
    work_folder_id: row.workFolderId,
    browser_computer_id: row.browserComputerId,
    source_conversation_id: row.sourceConversationId,
    continue_point_message_id: row.continuePointMessageId,
    is_coding: Boolean(row.isCoding),
  };
}

/**
 * Runs once for each row of the outer query, to which it refers as `ai_conversations`, so that
 * query must not give the table an alias. The id decides between messages of the same time: of 'a'
 * and 'b', 'b' is the latest.
 */
const latestMessageId = rawSql<string | null>`(
  select message.id from ai_messages as message
  where message.conversation_id = ai_conversations.id and message.deleted_at is null
  order by message.created_at desc, message.id desc limit 1
)`;

/**
 * Returns a map because the query sets no order. Ids without a row are simply absent.
 */
async function readAiMessagesById(
  queries: ChatQueryBuilder,
  ids: string[],
): Promise<Map<string | null, Message>> {
  // Without ids there is nothing to look up, so no query is sent.
  if (ids.length === 0) return new Map();
  const rows = await queries.selectFrom('aiMessages').selectAll().where(isAmong('id', ids)).execute();
  return new Map(rows.map((row) => [row.id, mapAiMessageRow(row)]));
}
