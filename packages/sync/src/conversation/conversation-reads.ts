import type { Conversation, Participant } from '@velmora/core/conversation/conversation';
import { HUMAN_CONVERSATION_TYPES } from '@velmora/core/conversation/list/conversation-list';
import type { Message } from '@velmora/core/conversation/message';
import {
  EXTERNAL_PLATFORMS,
  learnCustomerType,
  otherSenderTypes,
  USER_PARTICIPANT_TYPE,
} from '@velmora/core/conversation/sender-types';
import type { SqlBool } from 'kysely';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { rawSql } from '../local-chat-store/raw-sql';
import { isAmong } from '../local-chat-store/sql-conditions';
import { mapChatMessageRow } from './chat-message-row';
import { mapRowToConversation } from './conversation-row';
import { parseParticipants, participantList } from './participant-list';

/** The number of chats that are read first, besides the starred ones. They fill the window several times. */
const FIRST_CHATS = 100;

/** Returns every internal and customer chat in which the person takes part, most recently updated first. */
export function readConversations(queries: ChatQueryBuilder, personId: string): Promise<Conversation[]> {
  return withTheirRows(queries, selectOwnConversations(queries, personId));
}

/** Returns the chats at the top of the list: the starred ones, and those with the newest messages. */
export function readFirstConversations(queries: ChatQueryBuilder, personId: string): Promise<Conversation[]> {
  const isFirst = rawSql<SqlBool>`(own.is_starred = 1 or own.conversation_id in (
    select id from chat_conversations order by coalesce(last_message_at, created_at) desc limit ${FIRST_CHATS}))`;
  return withTheirRows(queries, selectOwnConversations(queries, personId).where(isFirst));
}

async function withTheirRows(
  queries: ChatQueryBuilder,
  chats: ReturnType<typeof selectOwnConversations>,
): Promise<Conversation[]> {
  const rows = await chats
    .select(latestMessageId.as('latestMessageId'))
    .orderBy('chat.updatedAt', 'desc')
    .execute();
  const [latest, participants] = await Promise.all([
    readMessagesById(
      queries,
      rows.flatMap((row) => row.latestMessageId || []),
    ),
    readParticipantsOfConversations(
      queries,
      rows.map((row) => row.id),
    ),
    learnCustomerTypes(queries),
  ]);
  return rows.map((row) =>
    mapRowToConversation(row, latest.get(row.latestMessageId), participants.get(row.id)),
  );
}

/** Returns the chats with unread messages, without their people and latest message. */
export async function readUnreadConversations(
  queries: ChatQueryBuilder,
  personId: string,
): Promise<Conversation[]> {
  const rows = await selectOwnConversations(queries, personId)
    .where(unreadCount(queries, personId), '>', 0)
    .execute();
  return rows.map((row) => mapRowToConversation(row));
}

/** Returns null for a deleted chat, and for one in which the person does not take part any more. */
export async function readOwnConversation(
  queries: ChatQueryBuilder,
  id: string,
  personId: string,
): Promise<Conversation | null> {
  const row = await selectOwnConversations(queries, personId).where('chat.id', '=', id).executeTakeFirst();
  return row ? mapRowToConversation(row) : null;
}

/**
 * Also finds a deleted chat, and one in which the person does not take part. Does not read the latest message and the
 * unread count.
 */
export async function readConversationById(
  queries: ChatQueryBuilder,
  id: string,
  personId: string,
): Promise<Conversation | null> {
  const row = await queries
    .selectFrom('chatConversations as chat')
    .leftJoin('chatConversationParticipants as own', (join) =>
      join
        .onRef('own.conversationId', '=', 'chat.id')
        .on('own.participantId', '=', personId)
        .on('own.participantType', '=', USER_PARTICIPANT_TYPE),
    )
    .selectAll('chat')
    .select(['own.isStarred', 'own.isArchived'])
    .where('chat.type', 'in', HUMAN_CONVERSATION_TYPES)
    .where('chat.id', '=', id)
    .executeTakeFirst();
  if (!row) return null;
  if (row.type === 'external') await learnCustomerTypes(queries);
  const participants = await readParticipantsOfConversations(queries, [id]);
  return mapRowToConversation(row, null, participants.get(id));
}

export async function readParticipantsOfConversations(
  queries: ChatQueryBuilder,
  conversationIds: readonly string[],
): Promise<Map<string, Participant[]>> {
  if (conversationIds.length === 0) return new Map();
  const rows = await queries
    .selectFrom('chatConversationParticipants')
    .select(['conversationId', participantList.as('list')])
    .where(isAmong('conversationId', conversationIds))
    .groupBy('conversationId')
    .execute();
  return new Map(rows.map(({ conversationId, list }) => [conversationId!, parseParticipants(list)]));
}

/**
 * `own` is the person's participant row, which has their star, archive mark and last read time. The synced tables are
 * views, and SQLite cannot use their indexes in a left join. With a cross join, the order is fixed and each chat is
 * found by its id.
 */
function selectOwnConversations(queries: ChatQueryBuilder, personId: string) {
  return queries
    .selectFrom('chatConversationParticipants as own')
    .crossJoin('chatConversations as chat')
    .selectAll('chat')
    .select(['own.isStarred', 'own.isArchived', unreadCount(queries, personId).as('unreadCount')])
    .where('own.participantType', '=', USER_PARTICIPANT_TYPE)
    .where('own.participantId', '=', personId)
    .whereRef('chat.id', '=', 'own.conversationId')
    .where('chat.type', 'in', HUMAN_CONVERSATION_TYPES)
    .where('chat.deletedAt', 'is', null);
}

// The plus sign keeps SQLite from using the index of `parent_id`, which is slower here. See `isUnset`.
const topLevelMessages = rawSql`chat_messages as message
  where message.conversation_id = chat.id and +message.parent_id is null and message.deleted_at is null`;

const latestMessageId = rawSql<string | null>`(
  select message.id from ${topLevelMessages} order by message.created_at desc, message.id desc limit 1
)`;

/**
 * Finds the sender types of customers. Each customer chat has the time of its customer's last message, but a colleague
 * may have answered within the same second, so the known types of others are left out. If a chat has no messages on the
 * device, its own row tells the type of its last sender.
 */
function writtenTypes(queries: ChatQueryBuilder) {
  const others = rawSql`(select value from json_each(${JSON.stringify(otherSenderTypes())}))`;
  return queries
    .selectFrom('chatConversations as chat')
    .crossJoin('chatMessages as message')
    .select('message.senderType as type')
    .where('chat.type', '=', 'external')
    .whereRef('message.conversationId', '=', 'chat.id')
    .whereRef('message.createdAt', '=', 'chat.lastCustomerMessageAt')
    .where(rawSql<SqlBool>`message.sender_type not in ${others}`)
    .union(
      queries
        .selectFrom('chatConversations as chat')
        .select('chat.lastMessageSenderType as type')
        .where('chat.type', '=', 'external')
        .whereRef('chat.lastMessageAt', '=', 'chat.lastCustomerMessageAt')
        .where(rawSql<SqlBool>`chat.last_message_sender_type not in ${others}
          and not exists (select 1 from chat_messages where conversation_id = chat.id)`),
    );
}

async function learnCustomerTypes(queries: ChatQueryBuilder): Promise<void> {
  for (const { type } of await writtenTypes(queries).execute()) learnCustomerType(type);
}

/** In a customer chat, only the customer's messages count as unread, not those of colleagues. */
function unreadCount(queries: ChatQueryBuilder, personId: string) {
  const customerTypes = rawSql`select value from json_each(${JSON.stringify(EXTERNAL_PLATFORMS)})
    union select type from ${writtenTypes(queries)}`;
  const count = rawSql`select count(*) from ${topLevelMessages}
    and (message.sender_id is null or message.sender_id != ${personId} or message.sender_type != ${USER_PARTICIPANT_TYPE})
    and (chat.type != 'external' or message.sender_type in (${customerTypes}))`;
  // The site may only sync the messages of chats that were opened. For the others, it is only known whether the last
  // message is unread.
  const isLastUnread = rawSql`((chat.last_message_sender_id is not ${personId}
      or coalesce(chat.last_message_sender_type, ${USER_PARTICIPANT_TYPE}) != ${USER_PARTICIPANT_TYPE})
    and case chat.type when 'external' then chat.last_customer_message_at else chat.last_message_at end
      > coalesce(own.last_read_at, ''))`;
  // Uses two queries instead of an "or", so that for a chat that has been read, only the unread messages are
  // examined.
  return rawSql<number>`case
    when not exists (select 1 from chat_messages where conversation_id = chat.id) then coalesce(${isLastUnread}, 0)
    when own.last_read_at is null then (${count})
    else (${count} and message.created_at > own.last_read_at) end`;
}

async function readMessagesById(
  queries: ChatQueryBuilder,
  ids: string[],
): Promise<Map<string | null, Message>> {
  if (ids.length === 0) return new Map();
  const rows = await queries.selectFrom('chatMessages').selectAll().where(isAmong('id', ids)).execute();
  return new Map(rows.map((row) => [row.id, mapChatMessageRow(row)]));
}
