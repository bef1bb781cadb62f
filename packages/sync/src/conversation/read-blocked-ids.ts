/*
 * Lists the ids that one person has blocked, from the local chat store; rows without an id are
 * dropped.
 */
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';

export async function readBlockedIds(queries: ChatQueryBuilder, blockerId: string): Promise<string[]> {
  const rows = await queries
    .selectFrom('personBlocks')
    .select('blockedId')
    .where('blockerId', '=', blockerId)
    .execute();
  return rows.flatMap((row) => row.blockedId ?? []);
}
