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
     * Returns a text that changes when any row before this position is added, removed or changed. Only the index is
     * read, and the latest rows.
     */
    async stampBefore(place: MessagePlace): Promise<string> {
      const older = queries
        .selectFrom('chatMessages')
        .where('conversationId', '=', conversationId)
        .where('createdAt', '<=', place.createdAt);
      const latest = older.select(rawSql`max(updated_at)`.as('latest'));
      const counts = older.select(rawSql`count(*) || ' ' || count(deleted_at)`.as('counts'));
      const latestRows = older.where(rawSql<SqlBool>`updated_at = (${latest})`);
      // `updated_at` may have whole seconds, so the content of the latest rows is needed to detect two changes in the
      // same second.
      const stamp = rawSql<string>`json_array((${counts}), max(updated_at), json_group_array(json_array(id, content, metadata)))`;
      return (await latestRows.select(stamp.as('stamp')).executeTakeFirstOrThrow()).stamp;
    },
  };
}

// In both conditions, the first half lets SQLite use the index, and the second half handles equal times.

const isBefore = ({ createdAt, id }: MessagePlace) =>
  rawSql<SqlBool>`created_at <= ${createdAt} and (created_at < ${createdAt} or id < ${id})`;

const isAtOrAfter = ({ createdAt, id }: MessagePlace) =>
  rawSql<SqlBool>`created_at >= ${createdAt} and (created_at > ${createdAt} or id >= ${id})`;
