/*
 * Reads one writer's scheduled messages from the local chat store and converts each row with
 * `scheduledMessageOf`.
 */
import {
  scheduledMessageOf,
  type ScheduledMessage,
} from '@velmora/core/conversation/scheduled/scheduled-message';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';

/** Returns the messages sorted by time. Invalid rows are left out. */
export async function readScheduledMessages(
  queries: ChatQueryBuilder,
  writerId: string,
): Promise<ScheduledMessage[]> {
  // The id breaks ties, so messages with the same `sendAt` keep a stable order.
  const rows = await queries
    .selectFrom('chatScheduledMessages')
    .selectAll()
    .where('writerId', '=', writerId)
    .orderBy('sendAt')
    .orderBy('id')
    .execute();
  return rows.flatMap((row) => scheduledMessageOf(row) ?? []);
}
