import {
  ATTACHMENT_HOLD_MS,
  createAttachmentHold,
  type AttachmentHold,
  type AttachmentHoldParts,
} from '@velmora/core/conversation/alerts/attachment-hold';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { customerDisplayName } from '@velmora/core/conversation/customer';
import type { Message, MessageSender } from '@velmora/core/conversation/message';
import { buildSender, type SendersMap } from '@velmora/core/conversation/message-rows';
import { AI_SENDER_TYPE, senderKindOf, USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { Expression, SqlBool } from 'kysely';
import { readAiConversationById } from '../ai-agent/ai-conversation-reads';
import { mapAiMessageRow } from '../ai-agent/ai-message-reads';
import type { ChatQueryBuilder, LocalChatReader } from '../local-chat-store/local-chat-reader';
import { rawSql } from '../local-chat-store/raw-sql';
import { isAmong } from '../local-chat-store/sql-conditions';
import { mapChatMessageRow, type ChatMessageRow } from './chat-message-row';
import { readConversationById } from './conversation-reads';
import { readMessageSenders } from './message-details';

/** Includes `chat_conversations`, because a chat whose messages are not synced has its last message in its own row. */
export type MessageTableName = 'chat_messages' | 'ai_messages' | 'chat_conversations';

/** A table in which the new-message notifier looks for messages that others sent. */
export interface WatchedMessageTable {
  name: MessageTableName;
  newestTime(): Promise<string | null>;
  /** Returns the later messages that the person has not read yet, oldest first. */
  messagesAfter(cursor: string): Promise<Message[]>;
  /** Holds an empty message back until its attachments have synced, but at most for `ATTACHMENT_HOLD_MS`. */
  hold?: AttachmentHold;
}

/** The tables whose changes may bring a message. An AI Conversation's own row says which of its messages are unread. */
export const MESSAGE_TABLES = ['chat_messages', 'ai_messages', 'chat_conversations', 'ai_conversations'];

/** Each read requests the query builder again, because the reader may have opened another database since. */
type Reader = Pick<LocalChatReader, 'queryBuilder'>;

export function chatMessageTable(
  reader: Reader,
  personId: string,
  deliver: AttachmentHoldParts['deliver'],
  timers?: AttachmentHoldParts['timers'],
): WatchedMessageTable {
  const oldestFirst = () =>
    reader
      .queryBuilder()
      .selectFrom('chatMessages')
      .selectAll()
      .where('deletedAt', 'is', null)
      .orderBy('createdAt');

  return {
    name: 'chat_messages',
    newestTime: () => newestTimeIn(reader, 'chatMessages'),

    async messagesAfter(cursor) {
      const rows = await oldestFirst()
        .where('createdAt', '>', cursor)
        .where(isNotSentBy(personId))
        .where(isUnread(personId, rawSql`chat_messages.conversation_id`, rawSql`chat_messages.created_at`))
        .where(
          rawSql<SqlBool>`not exists (select 1 from person_blocks where blocker_id = ${personId} and blocked_id = sender_id)`,
        )
        .execute();
      return withSenders(reader.queryBuilder(), personId, rows);
    },

    hold: createAttachmentHold({
      holdMs: ATTACHMENT_HOLD_MS,
      reread: async (ids) =>
        withSenders(reader.queryBuilder(), personId, await oldestFirst().where(isAmong('id', ids)).execute()),
      deliver,
      timers,
    }),
  };
}

/**
 * The last messages of chats without any message on the device. The site may only sync the messages of chats that were
 * opened. If all other chats do have theirs, the site syncs them all, and this one's will follow.
 */
export function lastMessageTable(reader: Reader, personId: string): WatchedMessageTable {
  const chats = () => reader.queryBuilder().selectFrom('chatConversations as chat');
  return {
    name: 'chat_conversations',

    async newestTime() {
      const newest = rawSql<string | null>`max(last_message_at)`.as('newest');
      return (await chats().select(newest).executeTakeFirstOrThrow()).newest;
    },

    async messagesAfter(cursor) {
      const rows = await chats()
        .select([
          rawSql<string>`chat.id || ' ' || chat.last_message_at`.as('id'),
          'chat.id as conversationId',
          rawSql<null>`null`.as('parentId'),
          'chat.lastMessageSenderType as senderType',
          'chat.lastMessageSenderId as senderId',
          rawSql<string>`'text'`.as('type'),
          'chat.lastMessagePreview as content',
          rawSql<null>`null`.as('metadata'),
          'chat.lastMessageAt as createdAt',
        ])
        .where('chat.lastMessageAt', '>', cursor)
        .where('chat.deletedAt', 'is', null)
        .where(isUnread(personId, rawSql`chat.id`, rawSql`chat.last_message_at`))
        .where(
          rawSql<SqlBool>`chat.last_message_sender_id is not ${personId}
            and not exists (select 1 from chat_messages where conversation_id = chat.id)
            and exists (select 1 from chat_conversations as other
              where other.id != chat.id and other.last_message_at is not null and other.deleted_at is null
              and not exists (select 1 from chat_messages where conversation_id = other.id))
            and not exists (select 1 from person_blocks
              where blocker_id = ${personId} and blocked_id = chat.last_message_sender_id)`,
        )
        .orderBy('chat.lastMessageAt')
        .execute();
      return withSenders(reader.queryBuilder(), personId, rows);
    },
  };
}

export function aiMessageTable(reader: Reader, personId: string): WatchedMessageTable {
  return {
    name: 'ai_messages',
    newestTime: () => newestTimeIn(reader, 'aiMessages'),

    async messagesAfter(cursor) {
      // An AI Conversation only counts its unread messages, which are the newest ones. A reply whose conversation still
      // counts none is found again once the conversation's row has synced. If the site has left the count out, each new
      // one is reported.
      const rows = await reader
        .queryBuilder()
        // The conversations come first, because nearly all are read, and their messages may be thousands.
        .selectFrom('aiConversations as conversation')
        .crossJoin('aiMessages as message')
        .selectAll('message')
        .select([
          'conversation.unreadCount',
          rawSql<number>`row_number() over (partition by conversation.id order by message.created_at desc)`.as(
            'place',
          ),
        ])
        .where(rawSql<SqlBool>`conversation.unread_count is not 0`)
        .whereRef('message.conversationId', '=', 'conversation.id')
        .where('message.createdAt', '>', cursor)
        .where(isNotSentBy(personId))
        .where('message.deletedAt', 'is', null)
        .orderBy('message.createdAt')
        .execute();
      const unread = rows.filter(({ unreadCount, place }) => unreadCount === null || place <= unreadCount);
      return Promise.all(unread.map((row) => withItsAgent(reader.queryBuilder(), mapAiMessageRow(row))));
    },
  };
}

/** A reply has no sender, because it was written by the Agent of its conversation. */
async function withItsAgent(queries: ChatQueryBuilder, message: Message): Promise<Message> {
  const conversation = await readAiConversationById(queries, message.conversation_id);
  const id = conversation?.custom_agent_id;
  return id ? { ...message, sender: { id, type: AI_SENDER_TYPE, name: '' } } : message;
}

async function newestTimeIn(reader: Reader, table: 'chatMessages' | 'aiMessages'): Promise<string | null> {
  const { newest } = await reader
    .queryBuilder()
    .selectFrom(table)
    .select(rawSql<string | null>`max(created_at)`.as('newest'))
    .where('deletedAt', 'is', null)
    .executeTakeFirstOrThrow();
  return newest;
}

const isNotSentBy = (personId: string) => rawSql<SqlBool>`sender_id is not ${personId}`;

/** Whether the person has not opened the chat since that time. */
const isUnread = (personId: string, chatId: Expression<unknown>, time: Expression<unknown>) =>
  rawSql<SqlBool>`not exists (select 1 from chat_conversation_participants as own
    where own.conversation_id = ${chatId} and own.participant_type = ${USER_PARTICIPANT_TYPE}
    and own.participant_id = ${personId} and own.last_read_at >= ${time})`;

async function withSenders(
  queries: ChatQueryBuilder,
  personId: string,
  rows: ChatMessageRow[],
): Promise<Message[]> {
  const sendersByConversation = new Map<string | null, SendersMap>();
  for (const conversationId of new Set(rows.map((row) => row.conversationId))) {
    const itsRows = rows.filter((row) => row.conversationId === conversationId);
    sendersByConversation.set(
      conversationId,
      await readMessageSenders(queries, conversationId ?? '', itsRows),
    );
  }
  // One customer may have written hundreds of messages while the computer slept.
  const conversations = new Map<string, ReturnType<typeof readConversationById>>();
  const conversationOf = (id: string) => {
    const read = conversations.get(id) ?? readConversationById(queries, id, personId);
    conversations.set(id, read);
    return read;
  };
  return Promise.all(
    rows.map(async (row) => {
      const message = mapChatMessageRow(row);
      const sender =
        buildSender(row, sendersByConversation.get(row.conversationId)!) ??
        customerWhoWrote(message, await conversationOf(message.conversation_id));
      return { ...message, ...(sender && { sender }) };
    }),
  );
}

/**
 * A customer need not be a participant. Their name is then taken from the conversation, because the alert must show
 * it.
 */
function customerWhoWrote(message: Message, conversation: Conversation | null): MessageSender | null {
  // The kind is only known after the conversation was read: see `learnCustomerTypes`.
  if (!conversation || senderKindOf(message) !== 'platform') return null;
  return {
    id: message.sender_id ?? '',
    type: message.sender_type ?? '',
    name: customerDisplayName(conversation),
  };
}
