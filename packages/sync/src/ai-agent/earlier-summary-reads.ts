import type { EarlierSummary } from '@velmora/core/ai-agent/conversation/earlier-summary';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import type { StreamSource, StreamSubscription } from '../local-chat-store/stream-subscription';

export async function readEarlierSummary(
  queries: ChatQueryBuilder,
  conversationId: string,
): Promise<EarlierSummary | null> {
  const row = await queries
    .selectFrom('aiEarlierSummaries')
    .select(['content', 'coveredUntil'])
    .where('conversationId', '=', conversationId)
    .orderBy('updatedAt', 'desc')
    .executeTakeFirst();
  return row ? { content: row.content ?? '', coveredUntil: row.coveredUntil } : null;
}

export function subscribeEarlierSummary(
  database: StreamSource,
  conversationId: string,
): Promise<StreamSubscription> {
  return database.syncStream('earlier_summary', { conversation_id: conversationId }).subscribe();
}
