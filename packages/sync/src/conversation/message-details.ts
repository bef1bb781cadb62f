import type { Message, MessageReaction, ThreadSummary } from '@velmora/core/conversation/message';
import {
  buildSender,
  buildThreadMap,
  senderKey,
  type SendersMap,
} from '@velmora/core/conversation/message-rows';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { SqlBool } from 'kysely';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { rawSql } from '../local-chat-store/raw-sql';
import { isAmong } from '../local-chat-store/sql-conditions';
import { mapChatMessageRow, type ChatMessageRow } from './chat-message-row';

/** The data about a conversation's messages that comes from other rows. */
export interface MessageDetails {
  reactions: ReadonlyMap<string, MessageReaction[]>;
  threads: ReadonlyMap<string, ThreadSummary>;
  senders: SendersMap;
}

/**
 * Converts rows to messages with their reactions, thread summaries and senders. Needs three queries for any number of
 * rows.
 */
export async function hydrateMessages(
  queries: ChatQueryBuilder,
  conversationId: string,
  rows: readonly ChatMessageRow[],
  personId: string,
): Promise<Message[]> {
  if (rows.length === 0) return [];
  const ids = rows.map((row) => row.id);
  const details = await readMessageDetails(queries, conversationId, personId, ids);
  return rows.map((row) => withDetails(mapChatMessageRow(row), details));
}

/** Without `messageIds`, reads the details of all messages of the conversation. */
export async function readMessageDetails(
  queries: ChatQueryBuilder,
  conversationId: string,
  personId: string,
  messageIds?: readonly string[],
): Promise<MessageDetails> {
  const [reactions, threads, senders] = await Promise.all([
    readReactionGroups(queries, conversationId, messageIds),
    readThreadRows(queries, conversationId, messageIds),
    readSenders(queries, conversationId),
  ]);
  return { reactions: buildReactionsMap(reactions, personId), threads: buildThreadMap(threads), senders };
}

/** Returns the same object if the message already has these details. */
export function withDetails(message: Message, details: MessageDetails): Message {
  const reactions = details.reactions.get(message.id) ?? [];
  const thread = details.threads.get(message.id) ?? null;
  const sender = buildSender(
    { senderType: message.sender_type, senderId: message.sender_id },
    details.senders,
  );
  if (
    holdsSameData(reactions, message.reactions) &&
    holdsSameData(thread, message.thread) &&
    holdsSameData(sender, message.sender)
  ) {
    return message;
  }
  const { sender: _formerSender, ...rest } = message;
  return { ...rest, reactions, thread, ...(sender && { sender }) };
}

/** The reactions with one emoji to one message. `users` has "id:type" for each person, separated by commas. */
export interface ReactionGroup {
  messageId: string | null;
  emoji: string | null;
  count: number;
  users: string | null;
}

export function buildReactionsMap(
  groups: readonly ReactionGroup[],
  personId: string,
): Map<string, MessageReaction[]> {
  const byMessage = new Map<string, MessageReaction[]>();
  for (const { messageId, emoji, count, users: pairs } of groups) {
    if (!messageId || !emoji) continue;
    const users = (pairs ?? '').split(',').filter(Boolean).map(reactionUserOf);
    const reacted = users.some((user) => user.id === personId && user.type === USER_PARTICIPANT_TYPE);
    byMessage.set(messageId, [...(byMessage.get(messageId) ?? []), { emoji, count, users, reacted }]);
  }
  return byMessage;
}

/** Returns the names and pictures of the senders of these rows. People are not synced, but participants are. */
export async function readMessageSenders(
  queries: ChatQueryBuilder,
  conversationId: string,
  rows: readonly Pick<ChatMessageRow, 'senderType' | 'senderId'>[],
): Promise<SendersMap> {
  const keys = new Set(
    rows.flatMap(({ senderType: type, senderId: id }) => (type && id ? senderKey(type, id) : [])),
  );
  if (keys.size === 0) return new Map();
  return new Map([...(await readSenders(queries, conversationId))].filter(([key]) => keys.has(key)));
}

function readReactionGroups(
  queries: ChatQueryBuilder,
  conversationId: string,
  messageIds?: readonly string[],
) {
  const ofTheConversation = rawSql<SqlBool>`(select conversation_id from chat_messages where id = message_id) = ${conversationId}`;
  return (
    queries
      .selectFrom('chatMessageReactions')
      .select([
        'messageId',
        'emoji',
        rawSql<number>`count(*)`.as('count'),
        rawSql<string | null>`group_concat(user_id || ':' || user_type)`.as('users'),
      ])
      .where(messageIds ? isAmong('messageId', messageIds) : ofTheConversation)
      .groupBy(['messageId', 'emoji'])
      // A new emoji is added at the end, so that the reactions under the pointer do not move.
      .orderBy(rawSql`min(created_at)`)
      .orderBy('emoji')
      .execute()
  );
}

function readThreadRows(queries: ChatQueryBuilder, conversationId: string, messageIds?: readonly string[]) {
  return (
    queries
      .selectFrom('chatMessages')
      .select([
        'parentId',
        rawSql<number>`count(*)`.as('repliesCount'),
        rawSql<string | null>`max(created_at)`.as('latestReplyAt'),
      ])
      .where(messageIds ? isAmong('parentId', messageIds) : rawSql<SqlBool>`parent_id > ''`)
      // The plus makes SQLite use the index of replies, of which there are far fewer than messages in the
      // conversation.
      .where(rawSql<SqlBool>`+conversation_id = ${conversationId}`)
      .where('deletedAt', 'is', null)
      .groupBy('parentId')
      .execute()
  );
}

async function readSenders(queries: ChatQueryBuilder, conversationId: string): Promise<SendersMap> {
  const rows = await queries
    .selectFrom('chatConversationParticipants')
    .select([
      'participantType as type',
      'participantId as id',
      'participantName as name',
      'participantAvatarUrl as avatarUrl',
    ])
    .where('conversationId', '=', conversationId)
    .execute();
  return new Map(
    rows.flatMap(({ type, id, name, avatarUrl }) =>
      type && id ? [[senderKey(type, id), { name: name ?? '', avatarUrl }] as const] : [],
    ),
  );
}

function reactionUserOf(pair: string): MessageReaction['users'][number] {
  const [id = '', ...type] = pair.split(':');
  return { id, type: type.join(':'), name: '' };
}
