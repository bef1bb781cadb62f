import type { SqlBool } from 'kysely';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { columnNamed, rawSql } from '../local-chat-store/raw-sql';
import { isUnset } from '../local-chat-store/sql-conditions';

/** A position in the order of a conversation's messages. */
export interface MessagePlace {
  createdAt: string;
  id: string;
}

const STORED_IN = { chatMessages: 'ps_data__chat_messages', aiMessages: 'ps_data__ai_messages' };

export type MessageTable = 'chatMessages' | 'aiMessages';

/** The queries of `createMessageHistory`. Rows are returned newest first. */
export function messageHistoryQueries(
  queries: ChatQueryBuilder,
  table: MessageTable,
  conversationId: string,
) {
  // Both tables have the columns that are used here, except that only chats have replies.
  const all = queries.selectFrom(table as 'chatMessages').where('conversationId', '=', conversationId);
  const topLevel = table === 'chatMessages' ? all.where(isUnset('parentId')) : all;
  const newestFirst = topLevel
    .where('deletedAt', 'is', null)
    .select(['id', 'conversationId', 'senderType', 'senderId', 'type', 'content', 'metadata', 'createdAt'])
    .orderBy('createdAt', 'desc')
    .orderBy('id', 'desc');
  const dated = newestFirst.$narrowType<{ createdAt: string }>();

  /**
   * The site may fill in a message's attachments without a new `updated_at`. So the sizes of the stored rows are
   * compared too, which takes a tenth of the time of reading their columns. The conditions are written like the
   * columns of the index, so that SQLite uses it.
   */
  const sizesBefore = ({ createdAt }: MessagePlace) => rawSql`
    select count(*) || ' ' || total(octet_length(data)) from ${columnNamed(STORED_IN[table])}
    where cast(json_extract(data, '$.conversation_id') as text) = ${conversationId}
      and cast(json_extract(data, '$.created_at') as text) <= ${createdAt}`;

  return {
    since: (place: MessagePlace, limit: number) => dated.where(isAtOrAfter(place)).limit(limit).execute(),

    before: (place: MessagePlace, limit: number) => dated.where(isBefore(place)).limit(limit).execute(),

    /** Rows without a time cannot be found by a range of times. */
    undated: () => newestFirst.where('createdAt', 'is', null).execute(),

    /**
     * Returns a text that changes when any row before this position is added, removed or changed. `updated_at` may have
     * whole seconds, so the content of the latest rows is needed to detect two changes in the same second.
     */
    async stampBefore(place: MessagePlace): Promise<string> {
      const older = all.where('createdAt', '<=', place.createdAt);
      const latest = older.select(rawSql`max(updated_at)`.as('latest'));
      const latestRows = older.where(rawSql<SqlBool>`updated_at = (${latest})`);
      const stamp = rawSql<string>`json_array((${sizesBefore(place)}), max(updated_at), json_group_array(json_array(id, content, metadata)))`;
      return (await latestRows.select(stamp.as('stamp')).executeTakeFirstOrThrow()).stamp;
    },
  };
}

// In both conditions, the first half lets SQLite use the index, and the second half handles equal times.

const isBefore = ({ createdAt, id }: MessagePlace) =>
  rawSql<SqlBool>`created_at <= ${createdAt} and (created_at < ${createdAt} or id < ${id})`;

const isAtOrAfter = ({ createdAt, id }: MessagePlace) =>
  rawSql<SqlBool>`created_at >= ${createdAt} and (created_at > ${createdAt} or id >= ${id})`;
