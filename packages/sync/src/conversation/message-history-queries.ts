import type { SqlBool } from 'kysely';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { rawSql } from '../local-chat-store/raw-sql';
import { isUnset } from '../local-chat-store/sql-conditions';

/** A position in the order of a conversation's messages. */
export interface MessagePlace {
  createdAt: string;
  id: string;
}

/** The queries of `createMessageHistory`. Rows are returned newest first. */
export function messageHistoryQueries(queries: ChatQueryBuilder, conversationId: string) {
  const topLevel = queries
    .selectFrom('chatMessages')
    .where('conversationId', '=', conversationId)
    .where(isUnset('parentId'))
    .where(isUnset('deletedAt'));
  const newestFirst = topLevel
    .select([
      'id',
      'conversationId',
      'parentId',
      'senderType',
      'senderId',
      'type',
      'content',
      'metadata',
      'createdAt',
    ])
    .orderBy('createdAt', 'desc')
    .orderBy('id', 'desc');
  const dated = newestFirst.$narrowType<{ createdAt: string }>();

  return {
    since: (place: MessagePlace, limit: number) => dated.where(isAtOrAfter(place)).limit(limit).execute(),

    before: (place: MessagePlace, limit: number) => dated.where(isBefore(place)).limit(limit).execute(),

    /** Rows without a time cannot be found by a range of times. */
    undated: () => newestFirst.where('createdAt', 'is', null).execute(),

    /**
     * Returns a text that changes when any row before this position is added, removed or changed. It only contains
     * the text of the latest rows.
     */
    async stampBefore(place: MessagePlace): Promise<string> {
      const older = topLevel.where(isBefore(place));
      const latest = older.select(rawSql`max(updated_at)`.as('latest'));
      // `updated_at` may have whole seconds, so the content of the latest rows is needed to detect two changes in the
      // same second.
      const stamp = rawSql<string>`json_array(
        count(*), max(updated_at), total(length(content)), total(length(metadata)),
        json_group_array(json_array(content, metadata)) filter (where updated_at = (${latest})))`;
      return (await older.select(stamp.as('stamp')).executeTakeFirstOrThrow()).stamp;
    },
  };
}

// In both conditions, the first half lets SQLite use the index, and the second half handles equal times.

const isBefore = ({ createdAt, id }: MessagePlace) =>
  rawSql<SqlBool>`created_at <= ${createdAt} and (created_at < ${createdAt} or id < ${id})`;

const isAtOrAfter = ({ createdAt, id }: MessagePlace) =>
  rawSql<SqlBool>`created_at >= ${createdAt} and (created_at > ${createdAt} or id >= ${id})`;
