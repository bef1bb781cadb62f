/*
 * Reads the summary of a conversation's earlier part from the device, and subscribes to the stream
 * of such summaries for one conversation.
 */
import type { EarlierSummary } from '@velmora/core/ai-agent/conversation/earlier-summary';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import {
  subscribeStreams,
  WHILE_OPEN,
  type StreamSource,
  type StreamSubscription,
} from '../local-chat-store/stream-subscription';

export async function readEarlierSummary(
  queries: ChatQueryBuilder,
  conversationId: string,
): Promise<EarlierSummary | null> {
  // If a conversation has several rows, the one updated last wins.
  const row = await queries
    .selectFrom('aiEarlierSummaries')
    .select(['content', 'coveredUntil'])
    .where('conversationId', '=', conversationId)
    .orderBy('updatedAt', 'desc')
    .executeTakeFirst();
  // A row without text gives an empty `content`, which callers can tell from null, meaning no row.
  return row ? { content: row.content ?? '', coveredUntil: row.coveredUntil } : null;
}

export const subscribeEarlierSummary = (
  database: StreamSource,
  conversation_id: string,
): Promise<StreamSubscription> =>
  subscribeStreams(database, ['earlier_summary'], { conversation_id }, WHILE_OPEN);
