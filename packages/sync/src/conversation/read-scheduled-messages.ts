import {
  scheduledMessageOf,
  type ScheduledMessage,
} from '@velmora/core/conversation/scheduled/scheduled-message';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';

/** Soonest first. A row of a wrong shape is left out. */
export async function readScheduledMessages(
  queries: ChatQueryBuilder,
  writerId: string,
): Promise<ScheduledMessage[]> {
  const rows = await queries
    .selectFrom('chatScheduledMessages')
    .selectAll()
    .where('writerId', '=', writerId)
    .orderBy('sendAt')
    .orderBy('id')
    .execute();
  return rows.flatMap((row) => scheduledMessageOf(row) ?? []);
}
